/*
 * Shows an input over a dimension's label and passes what is entered to giveDimensionValue.
 * useTextEntry supplies the handlers and the type function; on mounting, the field takes the focus
 * and then replays any text typed earlier. Losing the focus closes the field, and reverting does
 * so by way of a blur.
 */
import { useEffectEvent, useLayoutEffect, useRef, type CSSProperties, type MouseEvent, type ReactNode } from "react";

import { formatUnitNumber, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { typedLengthToMm } from "#foundation/model/expressions/typed-length.ts";
import type { SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { dimensionSuggestions } from "#interface/kit/fields/name-suggestions.ts";
import { formatRounded } from "#interface/kit/fields/number-text.ts";
import { SuggestingInput } from "#interface/kit/fields/suggesting-input.tsx";
import { useTextEntry } from "#interface/kit/fields/text-entry.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { sketchSessionStore } from "../session/store.ts";

import { giveDimensionValue } from "./input/typed-dimension.ts";

interface DimensionFieldProps {
  readonly dimension: SketchDimension;
  /** What was typed before the field was there. */
  readonly initialText: string | null;
  readonly lengthUnit: DisplayUnit;
  readonly style: CSSProperties;
  readonly onClose: () => void;
}

/** Takes a dimension's new value or formula, in the place of its label. */
export function DimensionField(props: DimensionFieldProps): ReactNode {
  const { dimension, initialText, lengthUnit, style, onClose } = props;
  const { name, kind, value, expression } = dimension;
  const parameters = useSelected(documentStore, (state) => state.parameters);
  const dimensions = useSelected(sketchSessionStore, ({ session }) => session?.sketch.dimensions);
  // An angle is not converted to the display unit: with "mm" its value goes through plain rounding
  // below.
  const unit = kind === "angle" ? "mm" : lengthUnit;
  const field = useRef<HTMLInputElement>(null);
  const isPlaced = useRef(false);
  const number = unit === "mm" ? formatRounded(value) : formatUnitNumber(value, unit);
  const { input, type } = useTextEntry({
    text: expression ?? number,
    isRounded: expression === undefined && Number(typedLengthToMm(number, unit)) !== value,
    selectOnFocus: true,
    commit(text) {
      giveDimensionValue(dimension, text);
      return undefined;
    },
    onRevert: () => field.current?.blur(),
  });
  // An effect event sees the current props and type function, though the layout effect that calls
  // it runs only on mounting.
  const begin = useEffectEvent((element: HTMLInputElement) => {
    if (initialText === null) return;
    type(initialText);
    // The same text as before would stay selected, and the next key would replace it.
    element.setSelectionRange(element.value.length, element.value.length);
  });
  /** The click that places a new dimension's label may meet its field: what is typed then still replaces the value. */
  const keepSelection = (event: MouseEvent<HTMLInputElement>): void => {
    const { selectionStart, selectionEnd, value: text } = event.currentTarget;
    const tool = sketchSessionStore.getState().session?.tool;
    const isNew = tool?.kind === "dimension" && tool.added?.id === dimension.id;
    // The browser's own answer to a mouse press would place the caret and drop the selection. This
    // is held back for the first press only, and only while the whole text is selected; later
    // presses place the caret as usual.
    if (isNew && !isPlaced.current && selectionStart === 0 && selectionEnd === text.length) event.preventDefault();
    isPlaced.current = true;
  };
  useLayoutEffect(() => {
    // Focus comes before the replayed text, since a selection made on focus afterwards would cover
    // that text. Without preventScroll the browser may scroll the page to the field.
    field.current?.focus({ preventScroll: true });
    if (field.current) begin(field.current);
  }, []);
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
        // This handler replaces the one spread in from the input, so it has to pass the blur on
        // itself, and does so before onClose can remove the field.
        input.onBlur(event);
        onClose();
      }}
      onPointerDown={keepToItself}
      onMouseDown={keepSelection}
      onDoubleClick={keepToItself}
    />
  );
}
