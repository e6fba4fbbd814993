import { formatLength, formatUnitNumber, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { constantValue } from "#foundation/model/expressions/compile.ts";
import { parseLengthInUnit } from "#foundation/model/expressions/typed-length.ts";
import type { ValueUnit } from "#view/handles/tool-view.ts";

const SPOKEN_UNITS: Readonly<Record<DisplayUnit, string>> = {
  mm: "millimetres",
  cm: "centimetres",
  m: "metres",
  in: "inches",
  ft: "feet",
};

/** With two decimals, like millimetres. */
const plainNumber = (value: number): string => formatUnitNumber(value, "mm", 0);

/** Lengths are shown in the user's unit, whatever they are kept in. */
export function valueText(value: number, unit: ValueUnit, lengthUnit: DisplayUnit): string {
  if (unit === "mm") return formatLength(value, lengthUnit);
  return unit === "deg" ? `${plainNumber(value)}°` : plainNumber(value);
}

export function spokenValue(value: number, unit: ValueUnit, lengthUnit: DisplayUnit): string {
  if (unit === "mm") return `${formatUnitNumber(value, lengthUnit, 0)} ${SPOKEN_UNITS[lengthUnit]}`;
  return unit === "deg" ? `${plainNumber(value)} degrees` : plainNumber(value);
}

/** In formulas a unit belongs to the number before it, which would make an eighth of an inch one by eight inches. */
const FRACTION_OF_UNIT = /^(\s*[-+]?\s*\d+\s*\/\s*\d+)\s*([a-z'"]+)\s*$/i;

/** What was typed, exactly: a number, a sum, or a value with a unit of its own. None when it can't be read. */
export function typedValue(text: string, unit: ValueUnit, lengthUnit: DisplayUnit): number | undefined {
  const formula = text.replace(FRACTION_OF_UNIT, "$1*1$2");
  return unit === "mm" ? parseLengthInUnit(formula, lengthUnit) : constantValue(formula);
}
