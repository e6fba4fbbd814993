import { useLayoutEffect, useRef, type CSSProperties, type ReactNode } from "react";

import { formatUnitNumber, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { typedFormula } from "#foundation/model/expressions/typed-formula.ts";
import { typedLengthToMm } from "#foundation/model/expressions/typed-length.ts";
import type { SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { dimensionSuggestions } from "#interface/kit/name-suggestions.ts";
import { formatRounded } from "#interface/kit/number-text.ts";
import { keepToItself } from "#interface/kit/overlay-layer.tsx";
import { SuggestingInput } from "#interface/kit/suggesting-input.tsx";
import { useTextEntry } from "#interface/kit/text-entry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { sketchSessionStore } from "../session/store.ts";

interface DimensionFieldProps {
  readonly dimension: SketchDimension;
  readonly lengthUnit: DisplayUnit;
  readonly style: CSSProperties;
  readonly onClose: () => void;
}

/** Takes a dimension's new value or formula, in the place of its label. */
export function DimensionField({ dimension, lengthUnit, style, onClose }: DimensionFieldProps): ReactNode {
  const { id, name, kind, value, expression } = dimension;
  const parameters = useSelected(documentStore, (state) => state.parameters);
  const dimensions = useSelected(sketchSessionStore, ({ session }) => session?.sketch.dimensions);
  const unit = kind === "angle" ? "mm" : lengthUnit;
  const field = useRef<HTMLInputElement>(null);
  const number = unit === "mm" ? formatRounded(value) : formatUnitNumber(value, unit);
  const { input, type } = useTextEntry({
    text: expression ?? number,
    isRounded: expression === undefined && Number(typedLengthToMm(number, unit)) !== value,
    selectOnFocus: true,
    commit: (text) => void sketchSessionStore.getState().setDimension(id, typedLengthToMm(typedFormula(text), unit)),
    onRevert: () => field.current?.blur(),
  });
  useLayoutEffect(() => field.current?.focus({ preventScroll: true }), []);
  return (
    <SuggestingInput
      ref={field}
      className="kor-sketch-label"
      style={style}
      aria-label={`Dimension ${name}`}
      suggestions={dimensionSuggestions(dimensions ?? [], parameters, name)}
      {...input}
      onValueChange={type}
      onBlur={(event) => {
        input.onBlur(event);
        onClose();
      }}
      onPointerDown={keepToItself}
      onDoubleClick={keepToItself}
    />
  );
}
