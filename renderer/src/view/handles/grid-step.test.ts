/*
 * Pins down how the grid step follows zoom and unit, when the user's own step wins, and how steps
 * are written.
 */
import { expect, it } from "vitest";

import { autoGridStep, effectiveGridStep, formatGridStep } from "./grid-step.ts";

// At 0.05 mm a pixel, 14 pixels span 0.7 mm, so 1 mm or 1/32 in is the first to fit. Zero and NaN
// get a fixed step.
it.each([
  [0.05, "mm", 1],
  [0.05, "in", 25.4 / 32],
  [100, "m", 1000],
  [Number.NaN, "cm", 5],
  [0, "ft", 6.35],
] as const)("chooses a step for %s mm a pixel in %s", (scale, unit, step) =>
  expect(autoGridStep(scale, unit)).toBeCloseTo(step, 9),
);

it("uses the step of the zoom only where the user wants that", () => {
  expect(effectiveGridStep({ gridAuto: true, gridStep: 5 }, 2)).toBe(2);
  expect(effectiveGridStep({ gridAuto: true, gridStep: 5 }, null)).toBe(5);
  expect(effectiveGridStep({ gridAuto: false, gridStep: 5 }, 2)).toBe(5);
});

it.each([
  [3.175, "in", "1/8 in"],
  [25.4, "in", "1 in"],
  [0.5, "mm", "0.5 mm"],
  [1524, "ft", "5 ft"],
  [2.54, "in", "0.1 in"],
] as const)("writes a step of %s mm in %s", (mm, unit, text) => expect(formatGridStep(mm, unit)).toBe(text));
