/*
 * Tests the verdict and the message of a range check together, from open and exact ranges to
 * rounding and NaN. For a bound of 1 the tolerance is 2e-9, so an excess of 1.9e-9 passes and a
 * shortfall of 2.1e-9 fails.
 */
import { expect, it } from "vitest";

import type { CheckRange } from "./check-outcome.ts";
import { checkRange } from "./check-ranges.ts";

it.each<[value: number, range: CheckRange, unit: string, status: "pass" | "fail", message: string]>([
  [3, { min: 1, max: 2 }, "", "fail", "3 — needs 1 – 2"],
  [12.3456, { min: 12 }, "mm³", "pass", "12.35 mm³ (required ≥ 12 mm³)"],
  [90, { min: 90, max: 90 }, "deg", "pass", "90° (required 90°)"],
  [0.4, { max: 0.35 }, "mm", "fail", "0.4 mm — needs ≤ 0.35 mm"],
  [5, {}, "g", "pass", "5 g (required any)"],
  // The noise of computing passes, and no more than that.
  [1 + 1.9e-9, { max: 1 }, "mm", "pass", "1 mm (required ≤ 1 mm)"],
  [1 - 2.1e-9, { min: 1 }, "mm", "fail", "1 mm — needs ≥ 1 mm"],
  [NaN, { max: 1 }, "mm", "fail", "NaN mm — needs ≤ 1 mm"],
])("judges %d against %j %s", (value, range, unit, status, message) => {
  // Without locations or details, the outcome holds just these five fields.
  expect(checkRange(value, range, unit)).toEqual({ status, value, unit, expected: range, message });
});
