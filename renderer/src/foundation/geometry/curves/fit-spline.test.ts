/*
 * Checks the spline fit by its defining properties rather than by stored control points: pieces
 * join at the given points, first and second derivatives agree across each join, and a free end
 * has no curvature. Tolerances of 1e-9 absorb the rounding of the tangent solver. The last test
 * feeds the handles computed for a free spline back into the fit and expects the same curve.
 */
import { describe, expect, it } from "vitest";

import { dist2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { bezierDerivative, bezierSecondDerivative } from "./bezier.ts";
import { fitSplineBeziers, fitSplineHandles } from "./fit-spline.ts";

/**
 * The spacing is uneven on purpose of the scaling checks: the first chord is 2.5 times as long as
 * the second, so a fit that ignored chord lengths would fail.
 */
const POINTS: readonly Vec2[] = [
  [0, 0],
  [10, 5],
  [12, 9],
  [30, 0],
  [31, -4],
];

describe("a fit spline", () => {
  it.each([
    { name: "free ends", handles: [undefined, undefined] as const },
    { name: "one handle", handles: [[3, -3], undefined] as const },
    {
      name: "two handles",
      handles: [
        [3, -3],
        [35, -3],
      ] as const,
    },
  ])("runs smoothly through its points with $name", ({ handles }) => {
    const pieces = fitSplineBeziers(POINTS, handles);
    expect(pieces.map((piece) => piece[0])).toEqual(POINTS.slice(0, -1));
    expect(pieces.map((piece) => piece[3])).toEqual(POINTS.slice(1));
    // A free end is compared with itself, so only handles that were given are really checked, and
    // those must come back exactly.
    const inner = [pieces[0]?.[1], pieces.at(-1)?.[2]];
    expect(inner).toEqual([handles[0] ?? inner[0], handles[1] ?? inner[1]]);
    for (const [i, after] of pieces.slice(1).entries()) {
      const before = pieces[i] ?? [];
      // Each piece runs from 0 to 1 whatever its chord length, so derivatives must be scaled
      // before they compare. For the first join the ratio is √125 / √20 = 2.5: the first
      // derivative before it is 2.5 times the one after it, the second 6.25 times.
      const ratio =
        dist2(POINTS[i] ?? [0, 0], POINTS[i + 1] ?? [0, 0]) / dist2(POINTS[i + 1] ?? [0, 0], POINTS[i + 2] ?? [0, 0]);
      expect(dist2(bezierDerivative(before, 1), scale2(bezierDerivative(after, 0), ratio))).toBeLessThan(1e-9);
      expect(
        dist2(bezierSecondDerivative(before, 1), scale2(bezierSecondDerivative(after, 0), ratio * ratio)),
      ).toBeLessThan(1e-9);
    }
  });

  it("ends without curvature where it is free", () => {
    const pieces = fitSplineBeziers(POINTS);
    expect(dist2(bezierSecondDerivative(pieces[0] ?? [], 0), [0, 0])).toBeLessThan(1e-9);
    expect(dist2(bezierSecondDerivative(pieces.at(-1) ?? [], 1), [0, 0])).toBeLessThan(1e-9);
  });

  it("is straight between two points, repeated ones counting once, unless a handle bends it", () => {
    const straight = [
      [
        [0, 0],
        [10, 0],
      ],
    ];
    expect(
      fitSplineBeziers([
        [0, 0],
        [0, 0],
        [10, 0],
      ]),
    ).toEqual(straight);
    expect(
      fitSplineBeziers(
        [
          [0, 0],
          [10, 0],
        ],
        [[2, 3], undefined],
      )[0]?.[1],
    ).toEqual([2, 3]);
    // Once the repeat is dropped a single point is left, which spans nothing.
    expect(
      fitSplineBeziers([
        [4, 4],
        [4, 4],
      ]),
    ).toEqual([]);
  });
});

it("places the end handles of a new spline where they leave its curve as it is", () => {
  const free = fitSplineBeziers(POINTS);
  const held = fitSplineBeziers(POINTS, fitSplineHandles(POINTS));
  for (const [i, piece] of free.entries()) {
    // A missing control point becomes NaN, which fails the comparison instead of passing
    // unnoticed.
    for (const [j, point] of piece.entries()) expect(dist2(point, held[i]?.[j] ?? [NaN, NaN])).toBeLessThan(1e-9);
  }
  // A straight piece has only its two end points, so the handles come from the thirds of the line
  // instead.
  expect(
    fitSplineHandles([
      [0, 0],
      [9, 0],
    ]),
  ).toEqual([
    [3, 0],
    [6, 0],
  ]);
  expect(fitSplineHandles([[9, 0]])).toBeUndefined();
});
