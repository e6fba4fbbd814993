/*
 * Reads, validates and words numeric bounds, and judges a measured value against them. Parameters
 * become a range in which a missing side is open; the check then compares the raw value with a
 * small tolerance, while rounding touches only the message.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";

import type { CheckParams } from "./check-kinds.ts";
import type { CheckLocation, CheckOutcome, CheckRange } from "./check-outcome.ts";

/** The parameters `min` and `max`; `what` tells what they bound. */
export const rangeSchema = (what: string): Readonly<Record<"min" | "max", JsonSchema>> => ({
  min: { type: "number", description: `Lower bound (inclusive), ${what}.` },
  max: { type: "number", description: `Upper bound (inclusive), ${what}.` },
});

/**
 * A bound that is not a finite number is dropped, which leaves that side open.
 */
export function rangeOf({ min, max }: CheckParams): CheckRange {
  return { ...(isFiniteNumber(min) && { min }), ...(isFiniteNumber(max) && { max }) };
}

export function rangeProblem(params: CheckParams): string | null {
  const { min, max } = rangeOf(params);
  if (min === undefined && max === undefined) return "give min, max or both";
  // Equal bounds are allowed and ask for one exact value, within the tolerance.
  return min !== undefined && max !== undefined && min > max ? "min is greater than max" : null;
}

const DECIMALS: ReadonlyMap<string, number> = new Map([
  ["", 0],
  ["mm³", 2],
  ["g", 2],
]);

export function formatMeasure(value: number, unit: string): string {
  // Converting back to a number drops trailing zeros: 0.4 mm becomes "0.400", then "0.4". Units
  // without an entry get three decimals.
  const number = String(Number(value.toFixed(DECIMALS.get(unit) ?? 3)));
  if (unit === "") return number;
  return unit === "deg" ? `${number}°` : `${number} ${unit}`;
}

export const millimetres = (length: number): string => formatMeasure(length, "mm");

export function formatRange({ min, max }: CheckRange, unit: string): string {
  if (min === undefined) return max === undefined ? "any" : `≤ ${formatMeasure(max, unit)}`;
  if (max === undefined) return `≥ ${formatMeasure(min, unit)}`;
  const lower = formatMeasure(min, unit);
  // Compares the bounds before rounding, so 1 and 1.0001 mm still read as a range, "1 mm – 1 mm".
  return min === max ? lower : `${lower} – ${formatMeasure(max, unit)}`;
}

/** Computing and files leave noise in the last digits. */
const tolerance = (bound: number): number => 1e-9 + Math.abs(bound) * 1e-9;

/** What is no number lies in no range. */
const isInRange = (value: number, { min = -Infinity, max = Infinity }: CheckRange): boolean =>
  value >= min - tolerance(min) && value <= max + tolerance(max);

export function checkRange(
  value: number,
  expected: CheckRange,
  unit: string,
  locations: readonly CheckLocation[] = [],
  details?: CheckOutcome["details"],
): CheckOutcome {
  // Judged before rounding, so a value just below a minimum of 1 can fail although the message
  // shows it as 1 mm.
  const passes = isInRange(value, expected);
  const measured = formatMeasure(value, unit);
  const range = formatRange(expected, unit);
  return {
    status: passes ? "pass" : "fail",
    value,
    unit,
    expected,
    message: passes ? `${measured} (required ${range})` : `${measured} — needs ${range}`,
    ...(locations.length > 0 && { locations }),
    ...(details && { details }),
  };
}
