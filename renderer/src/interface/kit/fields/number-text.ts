import { roundTo } from "#foundation/basics/math/round-to.ts";
import { mmToUnit, shortDecimal, UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { constantValue } from "#foundation/model/expressions/compile.ts";
import { typedFormula } from "#foundation/model/expressions/typed-formula.ts";
import { parseLengthInUnit } from "#foundation/model/expressions/typed-length.ts";

export const formatRounded = (value: number, decimals = 3): string => shortDecimal(roundTo(value, decimals), decimals);

/** A larger unit needs more decimals to be as exact. */
export const unitExtraDecimals = (unit: DisplayUnit): number => Math.round(Math.log10(UNIT_FACTORS[unit]));

/** A value of the document as a field shows it; only millimetres follow the user's unit. */
export const fieldText = (value: number, unit: string, lengthUnit: DisplayUnit, precision: number): string =>
  unit === "mm"
    ? formatRounded(mmToUnit(value, lengthUnit), precision + unitExtraDecimals(lengthUnit))
    : formatRounded(value, precision);

export const fieldUnit = (unit: string, lengthUnit: DisplayUnit): string => (unit === "mm" ? lengthUnit : unit);

/** "10 mm", but "10°" and "10%". */
export const withUnit = (value: number, unit: string): string =>
  formatRounded(value) + (["", "°", "%"].includes(unit) ? unit : ` ${unit}`);

/** One step up or down, without the noise of binary fractions. */
export const stepped = (value: number, direction: number, step: number): number =>
  Number((value + direction * (step || 1)).toPrecision(15));

/** Arithmetic with a decimal point or comma, units and functions, but without names. */
export const readTypedNumber = (text: string): number | undefined => constantValue(typedFormula(text));

/** What was typed, exactly and in the document's units. None when it can't be read. */
export const typedValue = (text: string, unit: string, lengthUnit: DisplayUnit): number | undefined =>
  unit === "mm" ? parseLengthInUnit(typedFormula(text), lengthUnit) : readTypedNumber(text);
