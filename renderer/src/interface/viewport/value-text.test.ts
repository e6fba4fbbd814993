/*
 * Checks both directions between values and text: what typed text is read as, and how values are
 * shown and spoken. Lengths are kept in millimetres, so the expected numbers are too, whatever the
 * user's unit.
 */
import { expect, it } from "vitest";

import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { ValueUnit } from "#view/handles/tool-view.ts";

import { spokenValue, typedValue, valueText } from "./value-text.ts";

// "1/8 in" is rewritten to "1/8*1in" before it is parsed: 0.125 × 25.4 = 3.175. Unreadable text
// gives `undefined`, which the table writes as null.
it.each<[text: string, unit: ValueUnit, lengthUnit: DisplayUnit, value: unknown]>([
  ["1/8 in", "mm", "mm", expect.closeTo(3.175, 9)],
  ["2", "mm", "in", expect.closeTo(50.8, 9)],
  ["20 mm", "mm", "in", expect.closeTo(20, 9)],
  ["45*2", "deg", "in", expect.closeTo(90, 9)],
  ["90 deg", "deg", "mm", expect.closeTo(90, 9)],
  ["-(-5)", "count", "in", expect.closeTo(5, 9)],
  ["1,5", "ratio", "mm", expect.closeTo(1.5, 9)],
  ["1/0", "deg", "mm", null],
  ["5-", "mm", "mm", null],
  ["", "mm", "mm", null],
  ['-3/4"', "mm", "mm", expect.closeTo(-19.05, 9)],
  ["1/8 in", "mm", "ft", expect.closeTo(3.175, 9)],
])("reads %j", (text, unit, lengthUnit, value) => expect(typedValue(text, unit, lengthUnit) ?? null).toEqual(value));

// The inch setting must leave degrees and counts alone.
it("shows lengths in the user's unit, and nothing else", () => {
  expect(valueText(25.4, "mm", "in")).toBe("1 in");
  expect(valueText(12.5, "deg", "in")).toBe("12.5°");
  expect(valueText(3, "count", "in")).toBe("3");
  expect(spokenValue(25.4, "mm", "in")).toBe("1 inches");
});
