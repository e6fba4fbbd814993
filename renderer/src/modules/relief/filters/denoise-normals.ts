/*
 * Smooths a height grid by way of its surface normals, and writes the result into the same grid.
 * The heights are copied and their gaps filled, the normals of that copy are averaged in several
 * passes, and the slopes they then stand for go to a Poisson solver, which finds matching heights.
 * All passes share two buffers: one is read while the other gathers sums, which are then brought
 * back to unit length.
 */
import type { HeightGrid } from "../relief.ts";
import { solveScreenedPoisson } from "../transforms/screened-poisson.ts";

import { fillUnknownHeights } from "./fill-gaps.ts";
import { gaussianKernel } from "./smooth.ts";

interface DenoiseOptions {
  /** In samples. */
  readonly sigmaS: number;
  /** The difference between normals from which they stop mixing; infinite for plain smoothing. */
  readonly sigmaR: number;
  readonly iterations: number;
  /** How firmly the result is tied to the heights as they were. */
  readonly lambda: number;
}

/** exp(−x) is looked up: calling it for every pair of samples takes most of the time. Beyond the table it is 0. */
const STEPS_PER_UNIT = 512;
const FALLOFF = Float64Array.from({ length: 16 * STEPS_PER_UNIT }, (_, step) => Math.exp(-step / STEPS_PER_UNIT));
const LEAST_UPWARD = 0.001;

/** Removes noise and keeps creases: smooths the normals among like ones, then finds the heights that fit them. */
export function bilateralNormalsDenoise(
  grid: HeightGrid,
  { sigmaS, sigmaR, iterations, lambda }: DenoiseOptions,
  onShare: (share: number) => void = () => {},
): void {
  const { nx, ny, px, heights } = grid;
  if (nx < 3 || ny < 3) return;
  // Normals beside a gap need heights on both sides, so gaps are filled in a copy; the grid itself
  // keeps them.
  const filled = { ...grid, heights: heights.slice() };
  fillUnknownHeights(filled, { smoothIterations: 10 });
  const kernel = gaussianKernel(grid, sigmaS, 2);
  // Turns a squared difference of normals into a place in the table. With sigmaR 0.25 it is 512 /
  // 0.125 = 4096, so a squared difference of 0.01 lands on entry 41, about 0.92. An infinite
  // sigmaR gives 0, and every pair then has full likeness. The cap keeps a tiny sigmaR from giving
  // Infinity, which times a difference of 0 would be NaN.
  const scale = Math.min(STEPS_PER_UNIT / (2 * sigmaR * sigmaR), Number.MAX_VALUE);
  const normals = normalsOf(filled);
  const sums = new Float64Array(normals.length);
  for (let pass = 0; pass < iterations; pass++) {
    sumLikeNormals(grid, normals, sums, kernel, scale, (rows) => onShare((0.8 * (pass + rows)) / iterations));
    for (let at = 0; at < sums.length; at += 3) {
      putUnit(normals, at, sums[at] ?? 0, sums[at + 1] ?? 0, sums[at + 2] ?? 0);
      // The slopes are divided by this part, so it must stay above 0.
      normals[at + 2] = Math.max(LEAST_UPWARD, normals[at + 2] ?? 0);
    }
  }

  const slope = (k: number, axis: number): number => -(normals[3 * k + axis] ?? 0) / (normals[3 * k + 2] ?? 1);
  const [gx, gy] = [new Float64Array(nx * ny), new Float64Array(nx * ny)];
  for (let k = 0; k < heights.length; k++) {
    // The rise to the next sample is the mean of both slopes times the spacing: slopes 0.1 and 0.3
    // at 0.2 mm give 0.04. The last column has no next sample and stays 0.
    if (k % nx < nx - 1) gx[k] = (px * (slope(k, 0) + slope(k + 1, 0))) / 2;
    if (k + nx < heights.length) gy[k] = (px * (slope(k, 1) + slope(k + nx, 1))) / 2;
  }
  const solved = solveScreenedPoisson(filled.heights, gx, gy, nx, ny, lambda);
  for (let k = 0; k < heights.length; k++) if (!Number.isNaN(heights[k])) heights[k] = solved[k] ?? 0;
}

function putUnit(normals: Float64Array, at: number, x: number, y: number, z: number): void {
  const length = Math.sqrt(x * x + y * y + z * z) || 1;
  normals[at] = x / length;
  normals[at + 1] = y / length;
  normals[at + 2] = z / length;
}

function normalsOf({ nx, ny, px, heights }: HeightGrid): Float64Array {
  const normals = new Float64Array(3 * nx * ny);
  const slope = (k: number, place: number, n: number, stride: number): number => {
    // At a border the difference is one-sided: heights 1, 2, 4 at a spacing of 0.5 have slopes 2,
    // 3, 4. A line needs two samples, or this would divide by 0.
    const back = place > 0 ? 1 : 0;
    const ahead = place < n - 1 ? 1 : 0;
    return ((heights[k + ahead * stride] ?? 0) - (heights[k - back * stride] ?? 0)) / ((back + ahead) * px);
  };
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) putUnit(normals, 3 * k, -slope(k, i, nx, 1), -slope(k, j, ny, nx), 1);
  }
  return normals;
}

/** Each pair of samples is weighed once, for both: a sample only visits the half of its window that comes after it. */
function sumLikeNormals(
  { nx, ny }: HeightGrid,
  normals: Float64Array,
  sums: Float64Array,
  kernel: Float64Array,
  scale: number,
  onShare: (share: number) => void,
): void {
  const radius = kernel.length - 1;
  const falloff = FALLOFF;
  // Every sample counts itself with weight 1. The total weight is not kept, since the caller
  // scales the sums to unit length anyway.
  sums.set(normals);
  for (let j = 0, at = 0; j < ny; j++) {
    onShare(j / ny);
    for (let i = 0; i < nx; i++, at += 3) {
      const x = normals[at] ?? 0;
      const y = normals[at + 1] ?? 0;
      const z = normals[at + 2] ?? 0;
      let sumX = 0;
      let sumY = 0;
      let sumZ = 0;
      const lastDi = Math.min(radius, nx - 1 - i);
      for (let dj = 0; dj <= radius && j + dj < ny; dj++) {
        const ofRow = kernel[dj] ?? 0;
        // In its own row a sample starts just after itself, in later rows at the window's left
        // edge. With radius 4 that is 4 + 4 × 9 = 40 of the 80 neighbours.
        for (let di = dj === 0 ? 1 : Math.max(0 - radius, 0 - i); di <= lastDi; di++) {
          const other = at + 3 * (dj * nx + di);
          const otherX = normals[other] ?? 0;
          const otherY = normals[other + 1] ?? 0;
          const otherZ = normals[other + 2] ?? 0;
          const step = ((x - otherX) ** 2 + (y - otherY) ** 2 + (z - otherZ) ** 2) * scale + 0.5;
          if (step >= falloff.length) continue;
          const weight = ofRow * (kernel[Math.abs(di)] ?? 0) * (falloff[step | 0] ?? 0);
          sumX += weight * otherX;
          sumY += weight * otherY;
          sumZ += weight * otherZ;
          sums[other] = (sums[other] ?? 0) + weight * x;
          sums[other + 1] = (sums[other + 1] ?? 0) + weight * y;
          sums[other + 2] = (sums[other + 2] ?? 0) + weight * z;
        }
      }
      sums[at] = (sums[at] ?? 0) + sumX;
      sums[at + 1] = (sums[at + 1] ?? 0) + sumY;
      sums[at + 2] = (sums[at + 2] ?? 0) + sumZ;
    }
  }
}
