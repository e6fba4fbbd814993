import { shortDecimal, UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";

import { constantValueInUnit } from "./compile.ts";

/** Millimetres for a typed text whose bare numbers are in the unit; none for a text that names parameters. */
export const parseLengthInUnit = (text: string, unit: DisplayUnit): number | undefined =>
  constantValueInUnit(text, UNIT_FACTORS[unit]);

/** The text as the document keeps it: formulas with names are always in millimetres. */
export function typedLengthToMm(text: string, unit: DisplayUnit): string {
  const value = unit === "mm" ? undefined : parseLengthInUnit(text, unit);
  return value === undefined ? text : shortDecimal(value, 9);
}
