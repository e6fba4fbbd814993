/*
 * Chooses the step of a slider for a parameter's range and snaps values to it.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { ParameterRange } from "#foundation/model/parameters/ranges.ts";

/** The range's own step, or a round one that gives about a hundred positions. */
export function sliderStep({ min = 0, max = 0, step = 0 }: ParameterRange): number {
  if (step > 0) return step;
  if (!(max > min)) return 1;
  const hundredth = (max - min) / 100;
  // For 0 to 30, a hundredth is 0.3, the power 0.1 and the ratio 3, so 2 is chosen and the step is
  // 0.2. The small tolerances absorb floating-point error.
  const power = 10 ** Math.floor(Math.log10(hundredth) + 1e-12);
  const times = [5, 2].find((digit) => hundredth / power >= digit - 1e-9) ?? 1;
  return Number((power * times).toPrecision(12));
}

/**
 * Clamped after rounding, since the nearest step may lie past the end: 7 in 0 to 7 by 2 rounds to
 * 8 and is cut back to 7.
 */
export const snapSliderValue = (value: number, min: number, max: number, step: number): number =>
  roundTo(Math.min(max, Math.max(min, min + step * Math.round((value - min) / step))), 9);
