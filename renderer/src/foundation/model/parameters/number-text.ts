/*
 * Writes parameter values and ranges as text for people to read, with the unit after the number.
 */
import type { ParameterUnit } from "./parameter.ts";

const DECIMALS = 1e6;

/** Rounded to six decimals, which hides what computing in binary adds. */
export const formatParameterNumber = (value: number): string => String(Math.round(value * DECIMALS) / DECIMALS);

export function formatParameterValue(value: number, unit: ParameterUnit): string {
  const number = formatParameterNumber(value);
  if (unit === "mm") return `${number} mm`;
  // The degree sign follows without a space, and a parameter without a unit is a bare number.
  return unit === "deg" ? `${number}°` : number;
}

/** Empty without either end. */
export function formatParameterRange(
  { min, max }: { readonly min?: number; readonly max?: number },
  unit: ParameterUnit,
): string {
  // The unit stands once, after the upper end: 2 and 10 give "2–10 mm". Comparing with undefined
  // keeps an end of 0.
  if (min !== undefined && max !== undefined) return `${formatParameterNumber(min)}–${formatParameterValue(max, unit)}`;
  if (min !== undefined) return `≥ ${formatParameterValue(min, unit)}`;
  return max === undefined ? "" : `≤ ${formatParameterValue(max, unit)}`;
}
