/*
 * Turns measured values into text for the cards, the clipboard and the labels in the view, all by
 * one table of formats, so the same value reads alike everywhere. An estimate gets "≈ " in front.
 */
import {
  formatArea,
  formatLength,
  formatVolume,
  shortDecimal,
  type DisplayUnit,
} from "#foundation/basics/text/display-units.ts";

import type { Measurement, MeasurementValue } from "../measurement/measurement.ts";

const FORMATS: Readonly<Record<MeasurementValue["kind"], (value: number, unit: DisplayUnit) => string>> = {
  length: formatLength,
  area: formatArea,
  volume: formatVolume,
  angle: (degrees) => `${shortDecimal(degrees, 2)}°`,
  // The unit is chosen before rounding: 999.96 is below 1000 and reads "1000 g", not "1 kg". Below
  // 10 g a second decimal is kept, so 7.256 reads "7.26 g".
  mass: (grams) =>
    grams >= 1000 ? `${shortDecimal(grams / 1000, 3)} kg` : `${shortDecimal(grams, grams < 10 ? 2 : 1)} g`,
};

export const formatMeasurementValue = ({ kind, value, approx }: MeasurementValue, unit: DisplayUnit): string =>
  `${approx ? "≈ " : ""}${FORMATS[kind](value, unit)}`;

/** All of it in one line, for the clipboard. */
export function measurementSummary({ title, subject, values }: Measurement, unit: DisplayUnit): string {
  const parts = values.map((value) => `${value.label}: ${formatMeasurementValue(value, unit)}`);
  return `${title}${subject === "" ? "" : ` (${subject})`}: ${parts.join("; ")}`;
}

/** Graphics and main values come in the same order. */
export function graphicValueLabel({ values }: Measurement, index: number, unit: DisplayUnit): string {
  // The index counts main values only, so details in between don't shift the labels. A graphic
  // without a value gets an empty label, which the overlay leaves out.
  const value = values.filter(({ secondary }) => !secondary)[index];
  return value ? formatMeasurementValue(value, unit) : "";
}
