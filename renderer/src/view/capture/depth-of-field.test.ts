/*
 * Checks the blur in three stages: the radius that follows from a distance, one pass along rows or
 * columns, and the whole picture with its conversion to premultiplied colours and back.
 */
import { expect, test } from "vitest";

import { boxBlurPass, depthOfFieldBlur, dofBlurFraction } from "./depth-of-field.ts";

const lens = { fStop: 2.8, maxBlur: 0.01 };

test("blurs more the further something lies from what is in focus, up to a limit", () => {
  expect(dofBlurFraction(100, 100, lens)).toBe(0);
  // Half of the distance lies beyond the focus, and at f-stop 2.8 the factor 1.4 × 2 cancels out:
  // 0.5 × 0.01 = 0.005. At a distance of 10 the result would be 0.09, so the limit holds.
  expect(dofBlurFraction(200, 100, lens)).toBeCloseTo(0.005, 12);
  expect(dofBlurFraction(10, 100, lens)).toBe(0.01);
  expect(dofBlurFraction(200, 100, { ...lens, fStop: 28 })).toBeCloseTo(0.0005, 12);
  expect(dofBlurFraction(0, 100, lens)).toBe(0);
});

test("takes the mean over each pixel's own radius, which ends at the border", () => {
  const values = [0, 0, 60, 0, 0, 30];
  const radii = new Float32Array([0, 1.4, 0.4, 1, 9, 1]);
  const pixels = new Float32Array(values.flatMap((value) => [value, 0, 0, 255]));
  const reds = (blurred: Float32Array): readonly number[] => values.map((_, index) => blurred[4 * index] ?? Number.NaN);
  // Radii are rounded: 1.4 counts as 1, giving (0 + 0 + 60) / 3 = 20, and 0.4 as 0, which keeps
  // the 60. Radius 9 covers the whole line, 90 / 6 = 15, and the last pixel has only two to share,
  // 30 / 2 = 15.
  const expected = [0, 20, 60, 20, 15, 15];
  expect(reds(boxBlurPass(pixels, radii, 6, 1, true))).toEqual(expected);
  expect(reds(boxBlurPass(pixels, radii, 1, 6, false))).toEqual(expected);
  // Down the columns of a picture one pixel high there are no neighbours, so nothing changes.
  expect(reds(boxBlurPass(pixels, radii, 6, 1, false))).toEqual(values);
});

test("keeps what is in focus, and the colour of soft outlines", () => {
  const size = 100;
  const rgba = new Uint8ClampedArray(4 * size * size);
  const distances = new Float32Array(size * size).fill(Infinity);
  for (let pixel = 0; pixel < size * size; pixel += 1) {
    if (pixel % size >= 50) continue;
    rgba.set([255, 0, 0, 255], 4 * pixel);
    distances[pixel] = 100;
  }
  // The empty background counts as twice as far away, which makes a radius of 5 pixels.
  const blurred = depthOfFieldBlur(rgba, distances, size, size, 100, { fStop: 2.8, maxBlur: 0.1 });
  const at = (x: number): readonly number[] => [...blurred.subarray(4 * (50 * size + x), 4 * (50 * size + x) + 4)];
  expect(at(49)).toEqual([255, 0, 0, 255]);
  // The window covers columns 45 to 55, of which 5 in 11 are red. Only alpha falls; without
  // premultiplying, the empty pixels would darken the red.
  expect(at(50)).toEqual([255, 0, 0, Math.round((255 * 5) / 11)]);
  expect(at(54)).toEqual([255, 0, 0, Math.round(255 / 11)]);
  expect(at(55)).toEqual([0, 0, 0, 0]);
});
