/*
 * Fills in missing values from coarser versions of the same grid. On the way down each level
 * averages the known values into a grid of half the size; on the way back, every sample that is
 * not fully known takes the missing share from the level below, read between its samples.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";

const TAPS = [0.25, 0.75, 0.75, 0.25];

/** A value for every sample: what its weight (0 to 1) lacks is made up from ever coarser grids. */
export function pushPullInterpolate(values: Float64Array, weights: Float64Array, nx: number, ny: number): Float64Array {
  if (nx * ny <= 1) return values;
  const [cx, cy] = [Math.ceil(nx / 2), Math.ceil(ny / 2)];
  const [coarseValues, coarseWeights] = [new Float64Array(cx * cy), new Float64Array(cx * cy)];
  for (let y = 0; y < cy; y++) {
    for (let x = 0; x < cx; x++) {
      let sum = 0;
      let total = 0;
      for (let j = Math.max(0, 2 * y - 1); j < Math.min(ny, 2 * y + 3); j++) {
        for (let i = Math.max(0, 2 * x - 1); i < Math.min(nx, 2 * x + 3); i++) {
          const weight = (TAPS[i - 2 * x + 1] ?? 0) * (TAPS[j - 2 * y + 1] ?? 0) * (weights[j * nx + i] ?? 0);
          sum += weight * (values[j * nx + i] ?? 0);
          total += weight;
        }
      }
      coarseValues[y * cx + x] = total > 0 ? sum / total : 0;
      // A single known sample at the nearest place gives 0.75 × 0.75 = 0.5625, two give 1.125,
      // which counts as fully known. With none the weight is 0, and the next level supplies
      // everything.
      coarseWeights[y * cx + x] = Math.min(1, total);
    }
  }
  const coarse = pushPullInterpolate(coarseValues, coarseWeights, cx, cy);
  return values.map((value, k) => {
    const weight = weights[k] ?? 0;
    // Coarse sample x lies midway between fine samples 2x and 2x + 1, so fine column 3 reads at (3
    // − 0.5) / 2 = 1.25.
    if (weight >= 1) return value;
    return (
      weight * value + (1 - weight) * bilinear(coarse, cx, cy, ((k % nx) - 0.5) / 2, (Math.floor(k / nx) - 0.5) / 2)
    );
  });
}

/** The value between the samples of a grid; beyond its border, that at the border. */
export function bilinear(
  values: Float32Array | Float64Array,
  nx: number,
  ny: number,
  atX: number,
  atY: number,
): number {
  const x = clamp(atX, 0, nx - 1);
  const y = clamp(atY, 0, ny - 1);
  const i = Math.floor(x);
  const j = Math.floor(y);
  // Without this limit the last column would read the start of the next row.
  const right = Math.min(i + 1, nx - 1);
  const along = (row: number): number =>
    (values[row * nx + i] ?? 0) * (1 - x + i) + (values[row * nx + right] ?? 0) * (x - i);
  return along(j) * (1 - y + j) + along(Math.min(j + 1, ny - 1)) * (y - j);
}
