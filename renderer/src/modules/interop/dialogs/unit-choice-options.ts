import { DISPLAY_UNITS, UNIT_LABELS } from "#foundation/basics/text/display-units.ts";

/** For a `Select` of length units. */
export const unitChoiceOptions = DISPLAY_UNITS.map((value) => ({ value, label: UNIT_LABELS[value] }));
