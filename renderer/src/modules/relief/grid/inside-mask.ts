/*
 * Turns outline loops into one byte per grid sample by the even-odd rule along rows, and sums up
 * the heights that such a mask selects. Masks and heights share the layout row * nx + column, so
 * one index serves both.
 */
import type { HeightStatistics, Loops, Relief, ReliefGrid } from "../relief.ts";

/** 1 for each sample inside the loops, else 0. */
export function rasterizeOutline({ nx, ny, px, u0, v0 }: ReliefGrid, loops: Loops): Uint8Array {
  const crossings = Array.from({ length: ny }, (): number[] => []);
  for (const loop of loops) {
    for (const [at, [au, av]] of loop.entries()) {
      const [bu, bv] = loop[(at + 1) % loop.length] ?? [au, av];
      const lastRow = Math.min(ny - 1, Math.ceil((Math.max(av, bv) - v0) / px));
      for (let j = Math.max(0, Math.floor((Math.min(av, bv) - v0) / px)); j <= lastRow; j++) {
        const v = v0 + j * px;
        // Half-open test: a vertex exactly on a row counts for one end only, so the crossings of
        // closed loops pair up. A horizontal edge never passes it, which keeps bv - av from being
        // 0.
        if (av <= v !== bv <= v) crossings[j]?.push(au + ((v - av) / (bv - av)) * (bu - au));
      }
    }
  }
  const mask = new Uint8Array(nx * ny);
  for (const [j, unsorted] of crossings.entries()) {
    const row = unsorted.toSorted((a, b) => a - b);
    for (let at = 0; at + 1 < row.length; at += 2) {
      // Samples on a crossing count as inside: with u0 0 and px 1, crossings at 1.5 and 4 set
      // columns 2 to 4.
      const first = Math.max(0, Math.ceil(((row[at] ?? 0) - u0) / px));
      const last = Math.min(nx - 1, Math.floor(((row[at + 1] ?? 0) - u0) / px));
      if (first <= last) mask.fill(1, j * nx + first, j * nx + last + 1);
    }
  }
  return mask;
}

export const reliefMask = (relief: Relief): Uint8Array =>
  relief.outline.length > 0 ? rasterizeOutline(relief, relief.outline) : new Uint8Array(relief.heights.length).fill(1);

export function heightStatistics(heights: Float32Array, mask: Uint8Array): HeightStatistics {
  let [inside, known, sum, min, max] = [0, 0, 0, Infinity, -Infinity];
  for (let k = 0; k < heights.length; k++) {
    if (!mask[k]) continue;
    inside++;
    const height = heights[k] ?? NaN;
    if (Number.isNaN(height)) continue;
    known++;
    sum += height;
    min = Math.min(min, height);
    max = Math.max(max, height);
  }
  // Here min and max are still infinite and the mean would be 0 / 0.
  if (known === 0) return { inside, unknown: inside, min: 0, max: 0, mean: 0 };
  return { inside, unknown: inside - known, min, max, mean: sum / known };
}
