/*
 * Checks that a frame built from a normal and a point belongs to the plane and not to the point
 * that named it. Fixed cases cover planes across a world axis, which keep the world's axes, and
 * the choice of u on tilted ones. A property test with a fixed seed then tries tilted planes for
 * right angles, a stable origin and coordinates that lead back to their point.
 */
import fc from "fast-check";
import { expect, it } from "vitest";

import { vecAdd, vecCross, vecDistance, vecDot, vecLength, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { frameFromNormal, planeCoordinates, planePoint, principalPlaneFrame } from "./plane-frame.ts";

// The normals need not be of length 1, and may point against their axis. In the last row the tilt
// of 1e-10 lies within the tolerance of 1e-9, so the plane still counts as XY and its origin is
// exactly [0, 0, 7].
it.each<[normal: Vec3, point: Vec3, origin: Vec3, u: Vec3, v: Vec3]>([
  [
    [0, 0, -3],
    [5, 6, 7],
    [0, 0, 7],
    [1, 0, 0],
    [0, 1, 0],
  ],
  [
    [0, 1, 0],
    [5, 6, 7],
    [0, 6, 0],
    [1, 0, 0],
    [0, 0, 1],
  ],
  [
    [-1, 0, 0],
    [5, 6, 7],
    [5, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
  ],
  [
    [1e-10, 0, 1 - 1e-12],
    [5, 6, 7],
    [0, 0, 7],
    [1, 0, 0],
    [0, 1, 0],
  ],
])("keeps the world's axes on a plane across %j", (normal, point, origin, u, v) => {
  const frame = frameFromNormal(normal, point);
  expect(frame).toMatchObject({ origin, u, v });
  // The dot product reaches the full length only if the frame's normal points the same way: for
  // [0, 0, -3] it is 3, and a normal flipped to +Z would give -3.
  expect(vecDot(frame.normal, normal)).toBeCloseTo(vecLength(normal), 9);
});

it("takes u from the axis that is aligned least, the first of two", () => {
  expect(frameFromNormal([1, 1, 0], [0, 0, 0]).u).toEqual([0, 0, 1]);
  expect(frameFromNormal([0, 0.1, 0.995], [0, 0, 0]).u).toEqual([1, 0, 0]);
});

// Doubles would nearly all be tiny beside another one, and the normals along an axis.
const coordinate = fc.integer({ min: -1000, max: 1000 }).map((tenths) => tenths / 10);
/**
 * Components run from -100 to 100 in steps of 0.1.
 */
const vector = fc.tuple(coordinate, coordinate, coordinate);

it("gives a tilted plane one frame, whichever of its points names it, and finds the points again", () => {
  fc.assert(
    fc.property(vector, vector, coordinate, coordinate, (normal, point, x, y) => {
      // With fewer than two components the normal is zero or lies along an axis. The slightest
      // tilt left, 0.1 beside 100, gives a component of about 1 - 5e-7, which is still outside the
      // axis tolerance.
      fc.pre(normal.filter((component) => component !== 0).length > 1);
      const frame = frameFromNormal(normal, point);
      const { u, v, normal: n } = frame;
      const products = [vecDot(u, u), vecDot(v, v), vecDot(n, n), vecDot(u, v), vecDot(u, n), vecDot(v, n)];
      for (const [index, expected] of [1, 1, 1, 0, 0, 0].entries()) expect(products[index]).toBeCloseTo(expected, 9);

      // A cross product with n is perpendicular to n, so this step stays within the plane.
      const other = vecAdd(point, vecScale(vecCross(n, [x, y, 1]), 2));
      expect(vecDistance(frameFromNormal(normal, other).origin, frame.origin)).toBeLessThan(1e-9);
      const found = planeCoordinates(frame, planePoint(frame, x, y));
      expect(found.u).toBeCloseTo(x, 9);
      expect(found.v).toBeCloseTo(y, 9);
    }),
    { seed: 1 },
  );
});

it("moves the left-handed XZ plane along +Y", () => {
  const { u, v, normal, origin } = principalPlaneFrame("XZ", 4);
  expect(origin).toEqual([0, 4, 0]);
  // Here u × v is X × Z, which is -Y, while the normal is +Y.
  expect(vecDot(vecCross(u, v), normal)).toBe(-1);
});
