import type { HeightGrid } from "../relief.ts";

/** The weights from the middle outwards, to `reach` sigmas but no further than the grid is long. */
export function gaussianKernel({ nx, ny }: HeightGrid, sigma: number, reach: number): Float64Array {
  const radius = Math.min(Math.max(1, Math.ceil(reach * sigma)), Math.max(nx, ny) - 1);
  return Float64Array.from({ length: radius + 1 }, (_, s) => (s === 0 ? 1 : Math.exp(-((s / sigma) ** 2) / 2)));
}

/** `sigma` is in samples. Unknown samples have no weight, and stay unknown. */
export function gaussianSmooth(grid: HeightGrid, sigma: number): void {
  const { nx, ny, heights } = grid;
  const kernel = gaussianKernel(grid, sigma, 3);
  const blur = (values: Float64Array): Float64Array => convolve(convolve(values, kernel, nx, 1), kernel, ny, nx);
  const sums = blur(new Float64Array(heights).map((height) => height || 0));
  const weights = blur(new Float64Array(heights).map((height) => (Number.isNaN(height) ? 0 : 1)));
  for (let k = 0; k < heights.length; k++) {
    if (!Number.isNaN(heights[k])) heights[k] = (sums[k] ?? 0) / (weights[k] ?? 1);
  }
}

/** Along lines of `n` values that lie `stride` apart. */
function convolve(values: Float64Array, kernel: Float64Array, n: number, stride: number): Float64Array {
  return values.map((_, k) => {
    const place = Math.floor(k / stride) % n;
    const last = Math.min(kernel.length - 1, n - 1 - place);
    let sum = 0;
    for (let s = -Math.min(kernel.length - 1, place); s <= last; s++) {
      sum += (kernel[Math.abs(s)] ?? 0) * (values[k + s * stride] ?? 0);
    }
    return sum;
  });
}

/** As `gaussianSmooth`, but neighbours count less the more their height differs (`rangeSigma`, mm): steps stay sharp. */
export function bilateralSmooth(grid: HeightGrid, sigma: number, rangeSigma: number): void {
  const { nx, ny, heights } = grid;
  const kernel = gaussianKernel(grid, sigma, 2);
  const radius = kernel.length - 1;
  const before = heights.slice();
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) {
      const height = before[k] ?? NaN;
      if (Number.isNaN(height)) continue;
      let sum = 0;
      let total = 0;
      for (let y = Math.max(0, j - radius); y <= Math.min(ny - 1, j + radius); y++) {
        for (let x = Math.max(0, i - radius); x <= Math.min(nx - 1, i + radius); x++) {
          const other = before[y * nx + x] ?? NaN;
          if (Number.isNaN(other)) continue;
          const apart = (other - height) / rangeSigma;
          const weight =
            (kernel[Math.abs(x - i)] ?? 0) * (kernel[Math.abs(y - j)] ?? 0) * Math.exp((-apart * apart) / 2);
          sum += weight * other;
          total += weight;
        }
      }
      heights[k] = sum / total;
    }
  }
}
