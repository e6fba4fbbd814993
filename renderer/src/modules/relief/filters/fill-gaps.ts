import { insetDistance } from "../grid/distances.ts";
import type { HeightGrid } from "../relief.ts";

import { pushPullInterpolate } from "./push-pull.ts";

interface FillOptions {
  /** Samples whose heights are not to be trusted. */
  readonly ignore?: Uint8Array;
  /** The samples that may be filled. */
  readonly only?: Uint8Array;
  readonly smoothIterations?: number;
}

/** Gives unknown samples the heights of a smooth surface through the known ones, and counts them. */
export function fillUnknownHeights(
  grid: HeightGrid,
  { ignore, only, smoothIterations = 40 }: FillOptions = {},
): number {
  const { nx, ny, heights } = grid;
  const weights = new Float64Array(heights).map((height, k) => (Number.isNaN(height) || ignore?.[k] ? 0 : 1));
  if (!weights.includes(0) || !weights.includes(1)) return 0;
  const values = weights.map((weight, k) => (weight ? (heights[k] ?? 0) : 0));
  const guesses = pushPullInterpolate(values, weights, nx, ny);
  const filled: number[] = [];
  for (let k = 0; k < heights.length; k++) {
    if (weights[k] || only?.[k] === 0 || !Number.isFinite(guesses[k])) continue;
    heights[k] = guesses[k] ?? 0;
    filled.push(k);
  }
  relax(grid, filled, smoothIterations);
  return filled.length;
}

/** Again and again, all these samples take the mean of their neighbours. */
function relax({ nx, heights }: HeightGrid, samples: readonly number[], iterations: number): void {
  const next = new Float32Array(samples.length);
  const around = new Float64Array(4);
  for (let iteration = 0; iteration < iterations; iteration++) {
    for (let at = 0; at < samples.length; at++) {
      const k = samples[at] ?? 0;
      around[0] = k % nx > 0 ? (heights[k - 1] ?? NaN) : NaN;
      around[1] = k % nx < nx - 1 ? (heights[k + 1] ?? NaN) : NaN;
      around[2] = k >= nx ? (heights[k - nx] ?? NaN) : NaN;
      around[3] = k + nx < heights.length ? (heights[k + nx] ?? NaN) : NaN;
      let sum = 0;
      let count = 0;
      for (let side = 0; side < 4; side++) {
        if (Number.isNaN(around[side])) continue;
        sum += around[side] ?? 0;
        count++;
      }
      next[at] = count > 0 ? sum / count : (heights[k] ?? 0);
    }
    for (let at = 0; at < samples.length; at++) heights[samples[at] ?? 0] = next[at] ?? 0;
  }
}

/**
 * Scanners smear the flanks of a carving: replaces a band along the mask's edge from within, and counts its samples.
 * Null when nothing is left within the band.
 */
export function refillEdgeBand(grid: HeightGrid, mask: Uint8Array, width: number): number | null {
  const distances = insetDistance(grid, mask);
  // The distances are rounded to 32 bits, and a band of three samples is to have three.
  const reach = Math.fround(width);
  const band = mask.map((inside, k) => (inside && (distances[k] ?? 0) <= reach ? 1 : 0));
  let count = 0;
  for (let k = 0; k < band.length; k++) {
    if (!band[k]) continue;
    grid.heights[k] = NaN;
    count++;
  }
  const isFilled =
    count === 0 || fillUnknownHeights(grid, { only: band, ignore: mask.map((inside) => 1 - inside) }) > 0;
  return isFilled ? count : null;
}
