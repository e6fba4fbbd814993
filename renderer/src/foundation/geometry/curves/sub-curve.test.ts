/*
 * Checks cut curves in two ways. For single pieces, the point at u on the part must be the point
 * at t0 + u · (t1 − t0) on the whole. That doesn't carry over to chains whose end pieces are
 * trimmed, since each piece takes an equal share of the parameter, so those are compared by their
 * corners.
 */
import { expect, it } from "vitest";

import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { BezierSegment } from "./bezier.ts";
import { curvePoint, type BezierCurve, type Curve2D } from "./curve.ts";
import { curveSegment } from "./sub-curve.ts";

const CUBIC: BezierSegment = [
  [0, 0],
  [4, 1],
  [3, 5],
  [-2, 4],
];

it.each<{ curve: Curve2D; t0: number; t1: number }>([
  { curve: { kind: "line", a: [1, 2], b: [4, -3] }, t0: -0.5, t1: 1.5 },
  { curve: { kind: "arc", c: [3, 4], r: 2, a0: 0.4, sweep: -2.5 }, t0: 0.2, t1: 0.7 },
  { curve: { kind: "ellipse", c: [3, 4], rx: 5, ry: 2, rot: 0.7, a0: 1, sweep: 2 * Math.PI }, t0: 0.6, t1: 1.3 },
  { curve: { kind: "bezier", segs: [CUBIC] }, t0: 0.2, t1: 0.7 },
  { curve: { kind: "bezier", segs: [CUBIC] }, t0: 0, t1: 0.4 },
  { curve: { kind: "bezier", segs: [CUBIC] }, t0: 0.4, t1: 1 },
])("cuts a $curve.kind from $t0 to $t1", ({ curve, t0, t1 }) => {
  const part = curveSegment(curve, t0, t1);
  for (const u of [0, 0.25, 0.5, 1]) {
    expect(dist2(curvePoint(part, u), curvePoint(curve, t0 + u * (t1 - t0)))).toBeLessThan(1e-12);
  }
});

const CORNERS: readonly Vec2[] = [
  [0, 0],
  [4, 0],
  [4, 4],
  [0, 4],
];
/**
 * Each side spans a quarter of the parameter, and the last returns to the first corner, which
 * closes the chain.
 */
const SQUARE: BezierCurve = {
  kind: "bezier",
  segs: CORNERS.map((corner, i) => [corner, CORNERS[(i + 1) % 4] ?? corner]),
};

// 0.875 is 3.5 sides along, the middle of the fourth side at [0, 2]. Starting at 1 must leave no
// empty piece before the first side, and equal parameters give one piece without length.
it.each<{ t0: number; t1: number; corners: readonly Vec2[] }>([
  { t0: 0.75, t1: 1.25, corners: [CORNERS[3], CORNERS[0], CORNERS[1]] as Vec2[] },
  {
    t0: 0.875,
    t1: 1.125,
    corners: [
      [0, 2],
      [0, 0],
      [2, 0],
    ],
  },
  {
    t0: 1,
    t1: 1.25,
    corners: [
      [0, 0],
      [4, 0],
    ],
  },
  {
    t0: 0.125,
    t1: 0.625,
    corners: [
      [2, 0],
      [4, 0],
      [4, 4],
      [2, 4],
    ],
  },
  {
    t0: 0.375,
    t1: 0.375,
    corners: [
      [4, 2],
      [4, 2],
    ],
  },
])("cuts a closed chain from $t0 to $t1", ({ t0, t1, corners }) => {
  expect(curveSegment(SQUARE, t0, t1)).toEqual({
    kind: "bezier",
    segs: corners.slice(1).map((corner, i) => [corners[i], corner]),
  });
});
