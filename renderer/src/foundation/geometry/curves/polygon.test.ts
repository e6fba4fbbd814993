/*
 * Tests whether points are found inside a polygon, and the circle through three points.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { circleThrough3 } from "./circle-through-3.ts";
import { pointInPolygon } from "./polygon.ts";

/**
 * The corner at [5, 4] cuts a notch into the top edge, so [5, 6] is outside although the bounding
 * box contains it.
 */
const NOTCHED: readonly Vec2[] = [
  [0, 0],
  [10, 0],
  [10, 10],
  [5, 4],
  [0, 10],
];

it.each<{ point: Vec2; inside: boolean }>([
  { point: [5, 3], inside: true },
  { point: [1, 6], inside: true },
  { point: [5, 6], inside: false },
  { point: [-1, 5], inside: false },
  { point: [11, 5], inside: false },
  // Level with a corner.
  { point: [1, 4], inside: true },
  { point: [-1, 4], inside: false },
])("tells whether $point lies in a notched polygon", ({ point, inside }) => {
  expect(pointInPolygon(point, NOTCHED)).toBe(inside);
  // The answer must not depend on the direction in which the corners are listed.
  expect(pointInPolygon(point, NOTCHED.toReversed())).toBe(inside);
});

it("finds the circle through three points, far from the origin too", () => {
  const circle = circleThrough3([100_005, 100_000], [100_000, 100_005], [99_995, 100_000]);
  expect(circle).toEqual({ c: [100_000, 100_000], r: 5 });
  // Points on one straight line have no circle through them.
  expect(circleThrough3([0, 0], [1, 1], [3, 3])).toBeUndefined();
});
