/*
 * Writes a value for the eye and for a screen reader; only a value in "mm" is converted to the
 * user's unit.
 */
import { formatLength, formatUnitNumber, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ValueUnit } from "#view/handles/tool-view.ts";

const SPOKEN_UNITS: Readonly<Record<DisplayUnit, string>> = {
  mm: "millimeters",
  cm: "centimeters",
  m: "meters",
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

/**
 * Units are spoken as whole words in the plural, whatever the number: 25.4 in inches gives "1
 * inches", and 12.5 as an angle gives "12.5 degrees".
 */
export function spokenValue(value: number, unit: ValueUnit, lengthUnit: DisplayUnit): string {
  if (unit === "mm") return `${formatUnitNumber(value, lengthUnit, 0)} ${SPOKEN_UNITS[lengthUnit]}`;
  return unit === "deg" ? `${plainNumber(value)} degrees` : plainNumber(value);
}
