/*
 * Checks points, derivatives, tangents and curvature for each kind of curve, mostly by comparing
 * one function with another. Finite differences of points confirm the first derivative, and
 * differences of that confirm the second. Separate cases cover curves that come to rest or shrink
 * to a point, parameters beyond the ends, and the tolerance for closed curves.
 */
import { describe, expect, it } from "vitest";

import { angleOf } from "#foundation/basics/math/direction.ts";
import { dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { BezierSegment } from "./bezier.ts";
import { curveBounds, sampleCurve } from "./curve-measures.ts";
import {
  curveCurvature,
  curveDerivative,
  curvePoint,
  curveSecondDerivative,
  curveTangent,
  isClosedCurve,
  type Curve2D,
} from "./curve.ts";
import { reverseCurve } from "./sub-curve.ts";

const bezier = (...segs: BezierSegment[]): Curve2D => ({ kind: "bezier", segs });

/**
 * The Beziers have degrees 1, 2, 3 and 5, and the arc runs clockwise, so the signs of tangent and
 * curvature are tested too.
 */
const CURVES: readonly Curve2D[] = [
  { kind: "line", a: [1, 2], b: [4, -3] },
  { kind: "arc", c: [3, 4], r: 2, a0: 0.4, sweep: -2.5 },
  { kind: "ellipse", c: [3, 4], rx: 5, ry: 2, rot: 0.7, a0: 1, sweep: 4 },
  bezier([
    [0, 0],
    [4, 1],
  ]),
  bezier([
    [0, 0],
    [4, 1],
    [3, 5],
  ]),
  bezier([
    [0, 0],
    [4, 1],
    [3, 5],
    [-2, 4],
  ]),
  bezier([
    [0, 0],
    [4, 1],
    [3, 5],
    [-2, 4],
    [-3, 0],
    [1, -2],
  ]),
];

describe.each(CURVES)("a $kind", (curve) => {
  it("has the derivatives, the tangent and the curvature by which its points move", () => {
    const h = 1e-4;
    // The difference is taken across both sides of `t`, so its error shrinks with the square of
    // `h`.
    const change = (f: (t: number) => Vec2, t: number): Vec2 => scale2(sub2(f(t + h), f(t - h)), 1 / (2 * h));
    // Both `t - h` and `t + h` must stay within [0, 1], because a Bezier stands still beyond its
    // ends and the differences would come out wrong.
    for (const t of [0.1, 0.3, 0.5, 0.85]) {
      const first = change((u) => curvePoint(curve, u), t);
      const second = change((u) => curveDerivative(curve, u), t);
      // Curvature is the turn of the tangent per length travelled. Plain subtraction of angles
      // works only while the tangent doesn't cross the place where `angleOf` jumps by a full turn.
      const turn = angleOf(curveTangent(curve, t + h)) - angleOf(curveTangent(curve, t - h));
      const way = dist2(curvePoint(curve, t + h), curvePoint(curve, t - h));
      expect(dist2(curveDerivative(curve, t), first)).toBeLessThan(1e-5);
      expect(dist2(curveSecondDerivative(curve, t), second)).toBeLessThan(1e-4);
      expect(angleOf(curveTangent(curve, t))).toBeCloseTo(angleOf(first), 6);
      expect(curveCurvature(curve, t)).toBeCloseTo(turn / way, 5);
    }
  });

  it("runs back through the same points when it is reversed", () => {
    const reversed = reverseCurve(curve);
    for (const t of [0, 0.2, 0.7, 1])
      expect(dist2(curvePoint(reversed, t), curvePoint(curve, 1 - t))).toBeLessThan(1e-12);
  });

  it("stays within its box", () => {
    const [minX, minY, maxX, maxY] = curveBounds(curve);
    for (const [x, y] of sampleCurve(curve)) expect(x >= minX && x <= maxX && y >= minY && y <= maxY).toBe(true);
  });
});

/**
 * The last control point stands twice, so the derivative at 1 is zero. The direction there is that
 * from [1, 0] to [4, 4], which is [3, 4] / 5 = [0.6, 0.8].
 */
const CORNER_AT_END = bezier([
  [0, 0],
  [1, 0],
  [4, 4],
  [4, 4],
]);
/**
 * Neither the neighbourhood nor the second derivative gives a direction here, so the tangent falls
 * back to [1, 0].
 */
const DOT = bezier([
  [2, 2],
  [2, 2],
  [2, 2],
]);

it.each<{ name: string; curve: Curve2D; t: number; tangent: Vec2 }>([
  { name: "the end of a cubic that comes to rest", curve: CORNER_AT_END, t: 1, tangent: [0.6, 0.8] },
  {
    name: "the start of a cubic that starts from rest",
    curve: reverseCurve(CORNER_AT_END),
    t: 0,
    tangent: [-0.6, -0.8],
  },
  { name: "a curve that is only a point", curve: DOT, t: 0.5, tangent: [1, 0] },
  { name: "a line of no length", curve: { kind: "line", a: [1, 1], b: [1, 1] }, t: 0, tangent: [0, 0] },
  { name: "an arc of no radius", curve: { kind: "arc", c: [1, 1], r: 0, a0: 0, sweep: -1 }, t: 0, tangent: [0, -1] },
])("finds the tangent of $name", ({ curve, t, tangent }) => {
  // Where a curve rests, the tangent is estimated from a point about 1e-6 away in the parameter,
  // so it is not exact.
  expect(dist2(curveTangent(curve, t), tangent)).toBeLessThan(1e-5);
});

it("extends lines beyond their ends but keeps Beziers at theirs, exactly", () => {
  expect(curvePoint({ kind: "line", a: [0, 0], b: [2, 4] }, 1.5)).toEqual([3, 6]);
  const curve = bezier([
    [0.1, 0.7],
    [0.3, 0.2],
    [0.9, 0.1],
    [0.7, 1.1],
  ]);
  // Compared without tolerance: the ends must be the control points themselves, free of rounding,
  // even for decimals such as 0.1.
  expect([-1, 0, 1, 1.5].map((t) => curvePoint(curve, t))).toEqual([
    [0.1, 0.7],
    [0.1, 0.7],
    [0.7, 1.1],
    [0.7, 1.1],
  ]);
  // A chain without pieces has nothing to evaluate and answers the origin instead of failing.
  expect(curvePoint(bezier(), 0.5)).toEqual([0, 0]);
});

/**
 * Starts at [0, 0] and ends at [0, gap], so `gap` is the distance between the ends and `size` the
 * side of the box around the control points.
 */
const loopWithGap = (size: number, gap: number): Curve2D =>
  bezier(
    [
      [0, 0],
      [size, 0],
      [size, size],
    ],
    [
      [size, size],
      [0, gap],
    ],
  );

// The allowed gap is 1e-9 times the larger side of the box, but at least 1e-9. A gap of 5e-8 is
// therefore too wide at size 1 and passes at size 100, where the limit is 1e-7. Arcs are judged by
// their sweep alone, and 6.28 misses a full turn by about 0.003.
it.each<{ name: string; curve: Curve2D; closed: boolean }>([
  { name: "a circle run clockwise", curve: { kind: "arc", c: [0, 0], r: 1, a0: 2, sweep: -2 * Math.PI }, closed: true },
  { name: "nearly a circle", curve: { kind: "arc", c: [0, 0], r: 1, a0: 2, sweep: 6.28 }, closed: false },
  { name: "a small loop that closes", curve: loopWithGap(1, 5e-10), closed: true },
  { name: "a small loop with a gap", curve: loopWithGap(1, 5e-8), closed: false },
  { name: "a large loop with the same gap", curve: loopWithGap(100, 5e-8), closed: true },
  { name: "a chain without pieces", curve: bezier(), closed: false },
])("tells whether a curve is closed: $name", ({ curve, closed }) => {
  expect(isClosedCurve(curve)).toBe(closed);
});
