import { shortDecimal, UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";

import { constantValueInUnit } from "./compile.ts";
import { typedFormula } from "./typed-formula.ts";

/** Millimetres for a typed text whose bare numbers are in the unit; none for a text that names parameters. */
export function parseLengthInUnit(text: string, unit: DisplayUnit): number | undefined {
  const value = constantValueInUnit(text, UNIT_FACTORS[unit]);
  // Without the noise of binary fractions: 10 mm that were typed in inches are 10.
  return value === undefined ? undefined : Number(value.toPrecision(15));
}

/** What was typed as the document keeps it: formulas with names are always in millimetres. */
export function typedLengthToMm(text: string, unit: DisplayUnit): string {
  const formula = typedFormula(text);
  const value = unit === "mm" ? undefined : parseLengthInUnit(formula, unit);
  return value === undefined ? formula : shortDecimal(value, 9);
}
