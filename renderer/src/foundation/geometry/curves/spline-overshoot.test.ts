/*
 * Feeds hand-made chains with a known swing to the overshoot search, then one really fitted
 * spline. The table puts cases on either side of the thresholds for distance, share of the chord
 * and turn. The later tests cover the wrap from last piece to first and the choice among several
 * pieces.
 */
import { expect, it } from "vitest";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { add2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { BezierSegment } from "./bezier.ts";
import { fitSplineBeziers } from "./fit-spline.ts";
import { splineOvershoot } from "./spline-overshoot.ts";

/** A cubic between two points that swings out to the left by `swing` in its middle. */
function bowed(from: Vec2, to: Vec2, swing: number): BezierSegment {
  const chord = sub2(to, from);
  // At its middle a cubic weighs its two inner control points 3/8 each, so both stand swing / 0.75
  // off the chord: 0.2667 for a swing of 0.2.
  const out = scale2([-chord[1], chord[0]], swing / 0.75 / Math.hypot(...chord));
  return [from, add2(add2(from, scale2(chord, 1 / 3)), out), add2(add2(from, scale2(chord, 2 / 3)), out), to];
}

/** A chain of three pieces with the same turn at both joints; the middle one swings out. */
function turning(degrees: number, length: number, swing: number): [Vec2[], BezierSegment[]] {
  const turn = (degrees * Math.PI) / 180;
  // The headings go from +turn through 0 to −turn, so both joints bend right and the swing to the
  // left lies on the outer side.
  const end = add2([length, 0], scale2(directionAt(-turn), 10));
  const start = sub2([0, 0], scale2(directionAt(turn), 10));
  const points: Vec2[] = [start, [0, 0], [length, 0], end];
  return [points, [[start, [0, 0]], bowed([0, 0], [length, 0], swing), [[length, 0], end]]];
}

it.each([
  { name: "a slight bow on a straight run", turn: 0, length: 10, swing: 0.2, kind: "straight-run" },
  { name: "a bow too small to matter", turn: 0, length: 10, swing: 0.1, kind: undefined },
  { name: "a bow that is small for its length", turn: 0, length: 100, swing: 1, kind: undefined },
  { name: "the same bow in a bend", turn: 10, length: 10, swing: 0.2, kind: undefined },
  { name: "a bulge in a gentle bend", turn: 60, length: 2, swing: 1, kind: "runge-bulge" },
  { name: "a bulge between sharp corners", turn: 120, length: 2, swing: 1, kind: undefined },
])("judges $name", ({ turn, length, swing, kind }) => {
  const found = splineOvershoot(...turning(turn, length, swing));
  expect(found?.kind).toBe(kind);
  // Where no overshoot is expected, the fallbacks let this check and the next one pass.
  expect(found?.segmentIndex ?? 1).toBe(1);
  expect(found?.maxDeviationMm ?? swing).toBeCloseTo(swing, 9);
});

it("compares the first piece of a closed spline with the last", () => {
  const corners: Vec2[] = [
    [0, 0],
    [10, 0],
    [10, 10],
    [-10, 10],
    [-10, 0],
    [0, 0],
  ];
  // The first and last pieces both head along +x, but the first turns 90° into the second, so its
  // straight neighbour is found only across the closing point. Ending at [0, 1] instead opens the
  // spline and takes that neighbour away.
  const chain = corners.slice(1).map((to, i) => bowed(corners[i] ?? to, to, i === 0 ? 0.5 : 0));
  expect(splineOvershoot(corners, chain)).toMatchObject({ kind: "straight-run", segmentIndex: 0 });
  expect(splineOvershoot([...corners.slice(0, -1), [0, 1]], chain)).toBeUndefined();
});

it("reports the worst piece of a real spline", () => {
  // A long straight run that ends in a corner.
  const points: Vec2[] = [
    [0, 0],
    [20, 0],
    [40, 0],
    [60, 0],
    [60, 20],
  ];
  expect(splineOvershoot(points, fitSplineBeziers(points))).toMatchObject({ kind: "straight-run", segmentIndex: 2 });
});
