/*
 * Checks the area, sampling and length of curves against values known from geometry. Areas are
 * sums of the terms of single curves, so the loops are built to close and their direction decides
 * the sign. Sampling is checked by counting points, and lengths cover the exact formulas as well
 * as the polyline used for ellipses.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { curveAreaTerm, curveLength, sampleCurve } from "./curve-measures.ts";
import { FULL_TURN, type BezierCurve, type Curve2D } from "./curve.ts";
import { reverseCurve } from "./sub-curve.ts";

const ELLIPSE: Curve2D = { kind: "ellipse", c: [3, -4], rx: 2, ry: 1, rot: 1, a0: 0.5, sweep: FULL_TURN };
const CIRCLE: Curve2D = { kind: "arc", c: [30, -4], r: 2, a0: 0.5, sweep: FULL_TURN };

/**
 * The sum is an area only when each curve starts where the one before it ends and the last returns
 * to the start.
 */
const area = (curves: readonly Curve2D[]): number => curves.reduce((sum, curve) => sum + curveAreaTerm(curve), 0);

describe("the area of a loop", () => {
  it("is that of a circle or an ellipse wherever it lies, negative clockwise", () => {
    expect(area([CIRCLE])).toBeCloseTo(4 * Math.PI, 10);
    expect(area([ELLIPSE])).toBeCloseTo(2 * Math.PI, 10);
    expect(area([reverseCurve(CIRCLE)])).toBeCloseTo(-4 * Math.PI, 10);
  });

  it("adds up over curves of different kinds", () => {
    const halfDisc: Curve2D = { kind: "arc", c: [5, 0], r: 1, a0: 0, sweep: Math.PI };
    const halfEllipse: Curve2D = { kind: "ellipse", c: [5, 0], rx: 1, ry: 2, rot: 0, a0: Math.PI, sweep: Math.PI };
    // The half disc ends at [4, 0], where the line back to [6, 0] starts. The lower half ellipse
    // closes it in the same way and adds π · 1 · 2 / 2 = π.
    expect(area([halfDisc, { kind: "line", a: [4, 0], b: [6, 0] }])).toBeCloseTo(Math.PI / 2, 12);
    expect(area([halfDisc, halfEllipse])).toBeCloseTo((3 * Math.PI) / 2, 12);
  });

  // Evenly spaced x values make x equal to the parameter. The area is 1 - 1 / (degree + 1), so
  // 0.75 for a cubic.
  it.each([1, 2, 3, 4, 9])("is exact for Beziers of degree %i", (degree) => {
    // y = x ^ degree from 0 to 1, whose area with the y axis and the line y = 1 is known.
    const points = Array.from({ length: degree + 1 }, (_, i): Vec2 => [i / degree, i === degree ? 1 : 0]);
    const back: Curve2D[] = [
      { kind: "line", a: [1, 1], b: [0, 1] },
      { kind: "line", a: [0, 1], b: [0, 0] },
    ];
    expect(area([{ kind: "bezier", segs: [points] }, ...back])).toBeCloseTo(degree / (degree + 1), 14);
  });
});

it("samples straight pieces by their ends and bent ones finely, without repeating the joints", () => {
  const chain: BezierCurve = {
    kind: "bezier",
    segs: [
      [
        [0, 0],
        [1, 0],
      ],
      [
        [1, 0],
        [2, 0],
        [2, 1],
        [2, 2],
      ],
    ],
  };
  const points = sampleCurve(chain);
  // One start, one end of the straight piece and 16 points on the cubic make 18.
  expect(points).toHaveLength(18);
  expect(new Set(points.map(String)).size).toBe(18);
  // A full turn in steps of π / 48 has 96 intervals and so 97 points; the tiny sweep still gets
  // the minimum of two intervals.
  expect(sampleCurve(CIRCLE)).toHaveLength(97);
  expect(sampleCurve({ ...CIRCLE, sweep: -0.01 })).toHaveLength(3);
  expect(sampleCurve(CIRCLE, Math.PI / 4)).toHaveLength(9);
});

it.each([
  { curve: { kind: "line", a: [1, 1], b: [4, 5] } as const, length: 5 },
  { curve: { ...CIRCLE, sweep: -1 }, length: 2 },
  { curve: ELLIPSE, length: 9.688 },
])("measures the length of a $curve.kind", ({ curve, length }) => {
  // Two digits, because the ellipse is measured by chords, which fall slightly short of it.
  expect(curveLength(curve)).toBeCloseTo(length, 2);
});
