/*
 * Compares formatted lengths, areas and volumes with a table of expected texts: halves round away
 * from zero, "-0" loses its sign, and only zeros after the decimal point are dropped.
 */
import { expect, it } from "vitest";

import { formatArea, formatLength, formatUnitNumber, formatVolume } from "./display-units.ts";

it.each([
  [formatLength(12.5, "mm"), "12.5 mm"],
  [formatLength(25.4, "in"), "1 in"],
  [formatLength(1234.5678, "m"), "1.23457 m"],
  [formatLength(-0.125, "mm"), "-0.13 mm"],
  [formatLength(-0.001, "mm"), "0 mm"],
  [formatLength(1000, "mm"), "1000 mm"],
  [formatUnitNumber(1, "in"), "0.0394"],
  [formatArea(100, "cm"), "1 cm²"],
  [formatVolume(1, "m"), "0.000000001 m³"],
])("writes %s", (text, expected) => {
  expect(text).toBe(expected);
});
