/*
 * Checks the B-spline made from a chain of Bezier pieces by turning it back into pieces and
 * comparing the two curves, besides looking at poles and knots directly.
 */
import { expect, it } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { BezierSegment } from "./bezier.ts";
import { beziersToBSpline } from "./bspline.ts";
import { controlSplineBeziers } from "./control-spline.ts";
import { sampleCurve } from "./curve-measures.ts";
import { curvePoint, type BezierCurve } from "./curve.ts";

/**
 * There and back again, so that a spline can be measured with the same functions as the chain it
 * came from.
 */
const drawn = (chain: readonly BezierSegment[]): BezierCurve => {
  const { poles, knots, degree } = beziersToBSpline(chain);
  return { kind: "bezier", segs: controlSplineBeziers(poles, degree, knots) };
};

it("writes a straight piece as a cubic with even poles", () => {
  expect(
    beziersToBSpline([
      [
        [0, 0],
        [3, 0],
      ],
    ]),
  ).toEqual({
    poles: [
      [0, 0],
      [1, 0],
      [2, 0],
      [3, 0],
    ],
    knots: [0, 0, 0, 0, 1, 1, 1, 1],
    degree: 3,
  });
});

// Degrees 1, 2 and 3 in one chain: all of them can be written as cubics without loss.
it("runs along a chain of mixed pieces and keeps its corners", () => {
  const chain: BezierSegment[] = [
    [
      [0, 0],
      [3, 0],
    ],
    [
      [3, 0],
      [3, 4],
      [0, 4],
    ],
    [
      [0, 4],
      [1, 9],
      [5, 9],
      [6, 4],
    ],
  ];
  const spline = beziersToBSpline(chain);
  // Neighbours share a pole, hence 4 + 3 + 3. Each of the two joints is a triple knot between four
  // knots at either end, hence 4 + 6 + 4.
  expect([spline.poles.length, spline.knots.length]).toEqual([10, 14]);
  for (let t = 0; t <= 1; t += 1 / 30) {
    expect(dist2(curvePoint(drawn(chain), t), curvePoint({ kind: "bezier", segs: chain }, t))).toBeLessThan(1e-12);
  }
});

// Even steps in x and a single raised last point give x = 10 s and y = 10 s ^ 7, which no single
// cubic can follow, so the piece has to be halved.
it("follows a piece of higher degree closely", () => {
  // y = 10 (x / 10) ^ 7
  const piece = Array.from({ length: 8 }, (_, i): Vec2 => [(10 * i) / 7, i === 7 ? 10 : 0]);
  const curve = drawn([piece]);
  // Eight halvings everywhere would give 256 pieces; halving must stop early where a cubic already
  // fits.
  expect(curve.segs.length).toBeLessThan(40);
  for (const [x, y] of sampleCurve(curve)) expect(Math.abs(y - 10 * Math.pow(x / 10, 7))).toBeLessThan(1e-3);
});
