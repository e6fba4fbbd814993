/*
 * Checks how typed lengths turn into millimetres, and which texts stay as they were typed.
 */
import { expect, it } from "vitest";

import { parseLengthInUnit, typedLengthToMm } from "./typed-length.ts";

it.each([
  ["2", "in", "50.8"],
  ["1/8", "in", "3.175"],
  ["=1 1/8", "in", "28.575"],
  ["2 + 1cm", "in", "60.8"],
  ["width + 2", "in", "width + 2"],
  ["2 +", "ft", "2 +"],
  ["1.50", "mm", "1.50"],
] as const)("keeps %s typed in %s as %s", (typed, unit, kept) => {
  expect(typedLengthToMm(typed, unit)).toBe(kept);
});

it("reads units also where millimetres are shown", () => {
  expect(parseLengthInUnit("1in", "mm")).toBeCloseTo(25.4, 12);
  expect(parseLengthInUnit("width", "cm")).toBeUndefined();
});

it.each([
  ["10 mm", 10],
  ["3/8", 9.525],
  ["1/4+1/8", 9.525],
])("takes %s exactly where lengths are in inches", (text, millimetres) => {
  // Compared exactly: 10 mm passes through 10 / 25.4 inches, and rounding to 15 digits has to
  // bring back 10.
  expect(parseLengthInUnit(text, "in")).toBe(millimetres);
});
