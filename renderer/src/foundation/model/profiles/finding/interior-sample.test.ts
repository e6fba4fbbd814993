/*
 * Checks that the sample point lies in the widest gap of a scan line, and when further lines are
 * tried.
 */
import { expect, test } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { interiorSample } from "./interior-sample.ts";

const waist = 0.005;
/**
 * The first scan line, at 0.5003 of the height 10, passes exactly through the waist, where the gap
 * is 0.01.
 */
const hourglass: Vec2[] = [
  [-5, 0],
  [5, 0],
  [waist, 5.003],
  [5, 10],
  [-5, 10],
  [-waist, 5.003],
];

test("keeps to the middle height, unless the shape is too narrow there to be sure", () => {
  expect(interiorSample(hourglass, [])).toEqual([expect.closeTo(0), expect.closeTo(5.003)]);
  // A gap of 0.01 doesn't exceed 0.02, so the line at 0.2503 follows.
  expect(interiorSample(hourglass, [], 0.02)).toEqual([expect.closeTo(0), expect.closeTo(2.503)]);
});

test("stays out of holes", () => {
  const hole: Vec2[] = [
    [-4, 1],
    [3, 1],
    [3, 4],
    [-4, 4],
  ];
  const [x] = interiorSample(
    [
      [-5, 0],
      [5, 0],
      [5, 5],
      [-5, 5],
    ],
    [hole],
  );
  // The line crosses at -5, -4, 3 and 5; the wider gap is 3 to 5.
  expect(x).toBeCloseTo(4);
});
