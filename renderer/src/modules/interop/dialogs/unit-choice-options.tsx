import { DISPLAY_UNITS, UNIT_LABELS } from "#foundation/basics/text/display-units.ts";

/** The children of a `Select` of length units. */
export const unitChoiceOptions = DISPLAY_UNITS.map((unit) => (
  <option key={unit} value={unit}>
    {UNIT_LABELS[unit]}
  </option>
));
