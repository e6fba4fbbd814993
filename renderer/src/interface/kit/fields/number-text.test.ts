/*
 * Runs typedValue over a table of texts, each with the unit of the value and the user's length
 * unit, and compares the result in the value's own unit.
 */
import { expect, it } from "vitest";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";

import { typedValue } from "./number-text.ts";

// A written unit beats the user's: "20 mm" stays 20, while a bare "2" in inches gives 2 × 25.4 =
// 50.8. Unreadable text gives undefined, which the assertion turns into null.
it.each<[text: string, unit: string, lengthUnit: DisplayUnit, value: unknown]>([
  ["1/8 in", "mm", "mm", expect.closeTo(3.175, 9)],
  ["2", "mm", "in", expect.closeTo(50.8, 9)],
  ["20 mm", "mm", "in", expect.closeTo(20, 9)],
  ["45*2", "deg", "in", expect.closeTo(90, 9)],
  ["90 deg", "deg", "mm", expect.closeTo(90, 9)],
  ["-(-5)", "count", "in", expect.closeTo(5, 9)],
  ["1,5", "ratio", "mm", expect.closeTo(1.5, 9)],
  ["2*-3", "", "mm", -6],
  ["3 - -2", "", "mm", 5],
  ["(5. + .5)*+2", "", "mm", 11],
  [".", "", "mm", null],
  ["1/0", "deg", "mm", null],
  ["5-", "mm", "mm", null],
  ["", "mm", "mm", null],
  ['-3/4"', "mm", "mm", expect.closeTo(-19.05, 9)],
  ["1/8 in", "mm", "ft", expect.closeTo(3.175, 9)],
])("reads %j", (text, unit, lengthUnit, value) => expect(typedValue(text, unit, lengthUnit) ?? null).toEqual(value));
