/*
 * Checks the step chosen for a range, and how a value is snapped to it.
 */
import { expect, it } from "vitest";

import { sliderStep, snapSliderValue } from "./slider-steps.ts";

it.each([
  [{ min: 0, max: 100 }, 1],
  [{ min: 0, max: 30 }, 0.2],
  [{ min: 0, max: 7 }, 0.05],
  [{ min: 0.1, max: 0.3 }, 0.002],
  [{ min: 0, max: 7, step: 2 }, 2],
])("steps through %j by %d", (range, step) => {
  expect(sliderStep(range)).toBe(step);
});

it("counts steps from the lower end, and stays in the range", () => {
  // 0.42 lies 3.2 steps above 0.1, which rounds to 3.
  expect([0.42, 9].map((value) => snapSliderValue(value, 0.1, 1, 0.1))).toEqual([0.4, 1]);
});
