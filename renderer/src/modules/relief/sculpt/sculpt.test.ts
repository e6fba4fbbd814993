/*
 * Checks the sculpting functions on small grids, against trying all samples, against a formula, or
 * against heights worked out by hand. The functions write into the relief they are given, so each
 * case builds its own and reads it back, mostly through `row`.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { reliefOf, roundLoop } from "#test/support/values/reliefs.ts";

import { distanceTransform } from "../grid/distances.ts";
import type { Relief } from "../relief.ts";

import { discExtreme } from "./disc-extreme.ts";
import { gougePath } from "./gouge-path.ts";
import { limitRelief } from "./limit-relief.ts";
import { combineHeight } from "./profiles.ts";
import { revolveFeature } from "./revolve-feature.ts";
import { shapeRegion } from "./shape-region.ts";
import { offsetPolyline, sweepRails } from "./sweep-rails.ts";

/**
 * Rounds to thousandths to hide 32-bit noise. Adding 0 turns -0 into 0, which `toEqual` tells
 * apart.
 */
const row = ({ nx, heights }: Relief, j: number, from = 0, to = nx): number[] =>
  Array.from(heights.subarray(j * nx + from, j * nx + to), (height) => Math.round(height * 1000) / 1000 + 0);

/**
 * Distance in samples between two indices of a grid 17 wide: 0 and 18 are (0, 0) and (1, 1), so √2
 * apart.
 */
const apart = (a: number, b: number): number =>
  Math.hypot((a % 17) - (b % 17), Math.floor(a / 17) - Math.floor(b / 17));

// From a disc that holds only its own sample to one far larger than the grid, where the widths
// must stop at the edges.
it.each([0.5, 1, 2.3, 5, 1e9])(
  "finds extremes within %d samples, and distances, as trying all samples does",
  (radius) => {
    const random = seededRandom(5);
    // Nine in ten samples are unknown, so small discs often find nothing and must answer NaN.
    const relief = reliefOf(17, 13, () => (random() < 0.9 ? NaN : random() - 0.5));
    const known = [...relief.heights.entries()].filter(([, height]) => !Number.isNaN(height));
    for (const extreme of ["max", "min"] as const) {
      const expected = relief.heights.map((_, k) => {
        const near = known.filter(([other]) => apart(k, other) <= radius + 1e-9).map(([, height]) => height);
        return near.length > 0 ? Math[extreme](...near) : NaN;
      });
      expect(discExtreme(relief, relief.heights, radius, extreme)).toEqual(expected);
    }
    const seeds = Uint8Array.from(relief.heights, (height) => (Number.isNaN(height) ? 0 : 1));
    expect(distanceTransform(17, 13, seeds)).toEqual(
      relief.heights.map((_, k) => Math.min(...known.map(([seed]) => apart(k, seed)))),
    );
  },
);

it("fills only clefts that the cutter can't enter, and ramps a foot up to its neighbour", () => {
  // One cleft is a single sample wide, the other five. The cutter's radius of 2 fits only the
  // second, so the first is filled to -1 in all three rows.
  const cleft = reliefOf(14, 3, (i) => (i === 2 || (i > 5 && i < 11) ? -3 : 0));
  expect(limitRelief(cleft, { clefts: { width: 4, depth: 1 } })).toMatchObject({ cleftsFilled: 3 });
  expect(row(cleft, 1, 1, 8)).toEqual([0, -1, 0, 0, 0, -3, -3]);
  const footed = reliefOf(7, 3, (i) => (i === 0 ? 9 : 0));
  const { heights } = reliefOf(7, 3, (i) => (i < 2 ? 4 : NaN));
  expect(limitRelief(footed, { foot: { heights, distance: 4 } })).toMatchObject({ footRaised: 12 });
  // The neighbour's top is 4. One sample away, smoothstep(1 / 4) = 0.15625 leaves 4 · 0.84375 =
  // 3.375. The 9 stays since material is only added, so four columns of three rows rise: 12.
  expect(row(footed, 1)).toEqual([9, 4, 3.375, 2, 0.625, 0, 0]);
});

// The last two columns are the results for a shape 2 high on a height of 3 and on an unknown one.
// For "min" on 0.5 the top is 2.5, below 3.
it.each([
  ["add", "flat", 5, 2],
  ["sub", "body", 1, -2],
  ["max", "flat", 3, 2],
  ["min", 0.5, 2.5, 2.5],
  ["replace", "body", 5, 2],
] as const)("combines by %s on %s", (mode, base, onKnown, onUnknown) => {
  expect([combineHeight(mode, base, 3, 2), combineHeight(mode, base, NaN, 2)]).toEqual([onKnown, onUnknown]);
});

it("raises a round region to half a ball", () => {
  const relief = reliefOf(121, 121, () => 0);
  shapeRegion(relief, [roundLoop(60, 60, 50, 360)], { profile: "round", height: 50, base: "body", mode: "add" });
  // With samples 1 apart the sum of the heights is the volume, which for half a ball is 2/3 · π ·
  // r³.
  expect(relief.heights.reduce((a, b) => a + b) / ((2 / 3) * Math.PI * 50 ** 3)).toBeCloseTo(1, 1);
});

it("turns an ellipse, and blends its rim into the surface", () => {
  const relief = reliefOf(21, 21, () => 1);
  const profile = [
    [0, 4],
    [1, 2],
  ] as const;
  revolveFeature(relief, {
    centre: [10, 10],
    semiAxes: [8, 2],
    rotation: 90,
    profile,
    zOffset: 1,
    blend: 2,
    mode: "replace",
  });
  // After the turn the short axis lies along the row. The centre is 4 + 1 = 5 and the rim, at 2,
  // is 3; one further, halfway through the blend, 3 and 1 give 2.
  expect(row(relief, 10, 10, 15)).toEqual([5, 4, 3, 2, 1]);
  expect(row(relief, 14, 10, 11)).toEqual([4]);
});

it("sweeps a section from the left rail to the right, also round a bend", () => {
  const relief = reliefOf(41, 41, () => 0);
  // A quarter circle of radius 30, since 180 of 720 steps are 90 degrees.
  const path = roundLoop(0, 0, 30, 720).slice(0, 181);
  const rails = [offsetPolyline(path, 5), offsetPolyline(path, -5)] as const;
  sweepRails(relief, {
    rails,
    crossSection: [
      [0, 0],
      [1, 1],
    ],
    heights: [2, 6],
    base: "body",
    mode: "add",
  });
  for (const [i, j] of [
    [21, 21],
    [30, 10],
    [5, 33],
  ] as const) {
    // The section rises from 0 at radius 25 to 1 at 35, and its height grows from 2 to 6 over the
    // quarter turn.
    const expected = ((Math.hypot(i, j) - 25) / 10) * (2 + (8 * Math.atan2(j, i)) / Math.PI);
    expect(relief.heights[j * 41 + i]).toBeCloseTo(expected, 1);
  }
});

it("gouges once where segments meet, and runs out at the ends", () => {
  const relief = reliefOf(9, 5, () => NaN);
  expect(
    gougePath(relief, {
      path: [
        [0, 2],
        [4, 2],
        [8, 2],
      ],
      width: 4,
      depth: 2,
      shape: "v",
      taper: 0.25,
    }),
  ).toBe(21);
  // Column 4 belongs to both segments and still gets -2, not -4. Columns 1 and 7 are halfway
  // through the run-out of 2.
  expect(row(relief, 2)).toEqual([NaN, -1, -2, -2, -2, -2, -2, -1, NaN]);
  expect(row(relief, 3, 3, 6)).toEqual([-1, -1, -1]);
});
