/*
 * Checks the relief filters and the Poisson solver on small made-up grids whose right answer is
 * known as a formula of column and row. The filters change a relief in place, so consecutive calls
 * on one relief build on each other, and a comparison of two settings needs two reliefs.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { reliefOf } from "#test/support/values/reliefs.ts";

import type { Relief } from "../relief.ts";
import { solveScreenedPoisson } from "../transforms/screened-poisson.ts";

import { bilateralNormalsDenoise } from "./denoise-normals.ts";
import { fillUnknownHeights, refillEdgeBand } from "./fill-gaps.ts";
import { removeSpikes } from "./remove-spikes.ts";
import { bilateralSmooth, gaussianSmooth } from "./smooth.ts";

/**
 * One unknown height makes the result NaN, which fails every limit, so this also proves that no
 * gap is left.
 */
const worst = (
  { nx, heights }: Pick<Relief, "nx"> & { heights: Iterable<number> },
  truth: (i: number, j: number) => number,
): number => Math.max(...Array.from(heights, (height, k) => Math.abs(height - truth(k % nx, Math.floor(k / nx)))));
const slope = (i: number, j: number): number => 0.1 * i - 0.05 * j;
const DENOISING = { sigmaS: 2, sigmaR: 0.25, iterations: 3, lambda: 0.016 };

it.each([
  [8, 16],
  [12, 97],
  [3, 2],
  [255, 5],
])("the solver damps a wave and follows gradients on %i × %i samples", (nx, ny) => {
  const wave = (i: number, j: number) =>
    Math.cos((2 * Math.PI * (i + 0.5)) / nx) * Math.cos((Math.PI * (j + 0.5)) / ny);
  // The half-sample shift makes the wave level at the borders, so the solver only scales it, by
  // lambda / (lambda + 4 − 2cos − 2cos). On 8 × 16 samples that is 0.3 / 0.924, about 0.32.
  const gain = 0.3 / (4.3 - 2 * Math.cos((2 * Math.PI) / nx) - 2 * Math.cos(Math.PI / ny));
  const level = (value: number) => new Float64Array(nx * ny).fill(value);
  const damped = solveScreenedPoisson(reliefOf(nx, ny, wave).heights, level(0), level(0), nx, ny, 0.3);
  expect(worst({ nx, heights: damped }, (i, j) => gain * wave(i, j))).toBeLessThan(1e-6);
  // With lambda 0 the gradients settle only the shape. The mean stays 2, hence the slope is
  // measured from the middle of the grid.
  const tilted = solveScreenedPoisson(level(2), level(0.1), level(-0.05), nx, ny, 0);
  expect(worst({ nx, heights: tilted }, (i, j) => 2 + slope(i - (nx - 1) / 2, j - (ny - 1) / 2))).toBeLessThan(1e-8);
});

it("removes a spike beyond the threshold, and fills its place and a gap with the slope around them", () => {
  const relief = reliefOf(40, 31, (i, j) =>
    i >= 20 && i < 25 && j >= 10 && j < 15 ? NaN : slope(i, j) + (i === 8 && j === 8 ? 3 : 0),
  );
  // The order matters: the spike of 3 survives a threshold of 5 and falls to 1, then 25 gap
  // samples and its own place are filled, and nothing is left for the last call.
  expect([
    removeSpikes(relief, 5),
    removeSpikes(relief, 1),
    fillUnknownHeights(relief),
    fillUnknownHeights(relief),
  ]).toEqual([0, 1, 26, 0]);
  expect(worst(relief, slope)).toBeLessThan(1e-3);
  expect(fillUnknownHeights(reliefOf(4, 4, () => NaN))).toBe(0);
});

it("refills the band along a mask from within, and leaves what is outside", () => {
  const relief = reliefOf(20, 20, (i) => (i < 4 ? NaN : i < 7 ? -9 : 2), { px: 0.2 });
  const mask = new Uint8Array(400).map((_, k) => (k % 20 >= 4 ? 1 : 0));
  // 0.6 mm is three samples, taken off all four sides because the grid's border counts as an edge:
  // of 16 × 20 samples, 10 × 14 remain.
  expect(refillEdgeBand(relief, mask, 0.6)).toBe(16 * 20 - 10 * 14);
  expect(Array.from(relief.heights.subarray(202, 208))).toEqual([NaN, NaN, 2, 2, 2, 2]);
  expect(refillEdgeBand(relief, mask, 5)).toBeNull();
});

it.each<readonly [string, (relief: Relief) => void]>([
  ["Gaussian", (relief) => gaussianSmooth(relief, 2)],
  ["bilateral", (relief) => bilateralSmooth(relief, 2, 0.2)],
  ["normals", (relief) => bilateralNormalsDenoise(relief, DENOISING)],
  ["Gaussian, far wider than the grid", (relief) => gaussianSmooth(relief, 1e9)],
  ["normals, far wider than the grid", (relief) => bilateralNormalsDenoise(relief, { ...DENOISING, sigmaS: 1e9 })],
])("takes noise off, and neither fills a hole nor sinks towards it: %s", (_, smooth) => {
  const random = seededRandom(3);
  const relief = reliefOf(21, 18, (i, j) => (i === 5 && j === 5 ? NaN : 5 + 0.1 * (random() - 0.5)));
  smooth(relief);
  expect(relief.heights.filter(Number.isNaN)).toHaveLength(1);
  // The hole is read as 5 here. Were it weighed as height 0, its neighbours would sink past the
  // limit.
  expect(worst({ nx: 21, heights: relief.heights.map((height) => height || 5) }, () => 5)).toBeLessThan(0.02);
});

const step = (i: number): number => (i < 10 ? 0 : 2);
const roof = (i: number): number => -Math.abs(i - 15);

it("keeps steps, slopes and creases where it promises to", () => {
  const [stepped, sloping, creased, rounded] = [
    reliefOf(20, 9, step),
    reliefOf(30, 21, slope),
    reliefOf(31, 9, roof),
    reliefOf(31, 9, roof),
  ];
  // The step of 2 is ten times the range sigma, so heights across it weigh about exp(−50).
  bilateralSmooth(stepped, 2, 0.2);
  bilateralNormalsDenoise(sloping, DENOISING);
  bilateralNormalsDenoise(creased, DENOISING);
  bilateralNormalsDenoise(rounded, { ...DENOISING, sigmaR: Infinity });
  expect(Math.max(worst(stepped, step), worst(sloping, slope))).toBeLessThan(1e-5);
  // An infinite sigmaR mixes the normals of both flanks and rounds the ridge.
  expect(worst(creased, roof)).toBeLessThan(worst(rounded, roof) / 2);
});
