/*
 * Edits one dimension of a closed sketch, as a number in the user's unit or as a formula, beside
 * its name. The entry hook handles the typing, and a changed text goes to
 * `setSketchDimensionValue`, which answers later with a refusal or null. That answer is kept in
 * state here and shown at the frame. Dimensions that are driven are only displayed.
 */
import "./sketch-panels.css";
import { useState, type ReactNode } from "react";

import { typedLengthToMm } from "#foundation/model/expressions/typed-length.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { DimensionKind } from "#foundation/model/sketch/sketch.ts";
import { FieldFrame, TextField } from "#interface/kit/fields/field.tsx";
import { dimensionSuggestions } from "#interface/kit/fields/name-suggestions.ts";
import { fieldText, fieldUnit, typedValue } from "#interface/kit/fields/number-text.ts";
import { SuggestingInput } from "#interface/kit/fields/suggesting-input.tsx";
import { useTextEntry } from "#interface/kit/fields/text-entry.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";

import { setSketchDimensionValue } from "../commands/closed-sketch-edits.ts";

import { DimensionName, type StoredDimension } from "./dimension-name.tsx";

const DIMENSION_KIND_LABELS: Readonly<Record<DimensionKind, string>> = {
  distance: "Length",
  horizontalDistance: "Horizontal",
  verticalDistance: "Vertical",
  radius: "Radius",
  diameter: "Diameter",
  angle: "Angle",
};

/** A dimension of a sketch that is not open: a number or a formula, which is solved before it is written. */
export function StoredDimensionField({
  feature,
  dimension,
  parameters,
}: StoredDimension & { readonly parameters: readonly Parameter[] }): ReactNode {
  const { id, name, value, expression, driven } = dimension;
  const kind = DIMENSION_KIND_LABELS[dimension.kind];
  const ownUnit = dimension.kind === "angle" ? "°" : "mm";
  const lengthUnit = useLengthUnit();
  // Angles stay in degrees; lengths follow the user's unit, with up to three decimals.
  const [number, unit] = [fieldText(value, ownUnit, lengthUnit, 3), fieldUnit(ownUnit, lengthUnit)];
  // True when the shown digits do not read back as the stored value: √2000 is shown as 44.721,
  // which is a different number. A formula is shown as written, so it is never rounded.
  const isRounded = expression === undefined && typedValue(number, ownUnit, lengthUnit) !== value;
  const [refusal, setRefusal] = useState<string | null>(null);
  const { input, type } = useTextEntry({
    text: expression ?? number,
    isRounded,
    selectOnFocus: true,
    commit(typed) {
      const text = typed.trim();
      // Text that was not changed is not written again. With a rounded number the same digits do
      // count as a change, since 44.721 would replace the longer stored value.
      if (!isRounded && text === (expression ?? number)) return undefined;
      // Lengths are converted from the user's unit, so 2 typed in inches is stored as 50.8 mm,
      // while angles pass as typed.
      const stored = ownUnit === "mm" ? typedLengthToMm(text, lengthUnit) : text;
      // The outcome arrives after `commit` has returned, so a refusal cannot go back through the
      // hook and is set as state.
      void setSketchDimensionValue(feature.id, id, stored).then(setRefusal);
      return undefined;
    },
    // A refusal speaks of the text that was committed, so it goes as soon as that text is edited
    // or reverted.
    onType: () => setRefusal(null),
    onRevert: () => setRefusal(null),
  });
  // A reference shows its value in brackets and cannot be edited. A formula stays in the field as
  // text, with its result in the place of the unit, as in "= 50.8 mm".
  return (
    <div className="kor-dimension-row">
      <DimensionName feature={feature} dimension={dimension} kind={driven ? `${kind} (reference)` : kind} />
      {driven ? (
        <TextField readOnly aria-label={`${name} · ${kind}, reference dimension`} value={`(${number})`} unit={unit} />
      ) : (
        <FieldFrame unit={expression ? `= ${number} ${unit}` : unit} problem={refusal ?? undefined}>
          <SuggestingInput
            aria-label={`${name} · ${kind}`}
            data-driven={expression ? "" : undefined}
            suggestions={dimensionSuggestions(feature.dimensions, parameters, name)}
            onValueChange={type}
            {...input}
          />
        </FieldFrame>
      )}
    </div>
  );
}
