/*
 * Checks the search for the place on a curve nearest to a point, with a quarter circle for the
 * ends and a full ellipse for the seam. Fixed cases pin parameter and distance; a property test
 * then takes points from the curves themselves and expects to find them again.
 */
import fc from "fast-check";
import { expect, test } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { closestPointOnCurve, curveParameterOf } from "./closest-point.ts";
import { curvePoint, FULL_TURN, type Curve2D } from "./curve.ts";

const quarter: Curve2D = { kind: "arc", c: [0, 0], r: 1, a0: 0, sweep: Math.PI / 2 };
const oval: Curve2D = { kind: "ellipse", c: [0, 0], rx: 4, ry: 2, rot: 0, a0: 0, sweep: FULL_TURN };

test("measures an arc beyond the end that is nearer", () => {
  // A quarter turn before the start is one whole sweep back, hence -1; half a turn is 2 from
  // either side, and that tie goes past the end.
  expect(curveParameterOf(quarter, [0, -1])).toBeCloseTo(-1, 12);
  expect(curveParameterOf(quarter, [-1, 0])).toBeCloseTo(2, 12);
});

test.each<[curve: Curve2D, to: Vec2, t: number, distance: number]>([
  [{ kind: "line", a: [0, 0], b: [10, 0] }, [12, 0], 1, 2],
  [quarter, [0, -2], 0, Math.sqrt(5)],
  [quarter, [-1, -1], 1, Math.sqrt(5)],
  [oval, [0, 5], 0.25, 3],
  [oval, [5, 0], 0, 1],
])("finds the nearest place of %o to %o", (curve, to, t, distance) => {
  // [-1, -1] lies equally far from both ends of the quarter, and the tie goes to 1.
  const closest = closestPointOnCurve(curve, to);
  expect(closest.t).toBeCloseTo(t, 9);
  expect(closest.distance).toBeCloseTo(distance, 9);
});

test("finds a point of the curve itself, on either side of the seam too", () => {
  const loop: Curve2D = {
    kind: "bezier",
    segs: [
      [
        [0, 0],
        [4, 0],
        [6, 3],
        [3, 5],
      ],
      [
        [3, 5],
        [0, 7],
        [-4, 0],
        [0, 0],
      ],
    ],
  };
  fc.assert(
    fc.property(fc.constantFrom(quarter, oval, loop), fc.double({ min: 0, max: 1, noNaN: true }), (curve, t) => {
      const point = curvePoint(curve, t);
      const closest = closestPointOnCurve(curve, point);
      expect(closest.distance).toBeLessThan(1e-9);
      // Compares places, not parameters, since 0 and 1 are the same place on a closed curve.
      expect(dist2(curvePoint(curve, closest.t), point)).toBeLessThan(1e-9);
    }),
    { seed: 1 },
  );
});
