import { dct2d } from "./dct.ts";

const eigenvalues = (n: number): Float64Array =>
  Float64Array.from({ length: n }, (_, k) => 2 - 2 * Math.cos((Math.PI * k) / n));

/**
 * Solves λh − Δh = λ·h0 − div g with free borders: the heights whose steps to the next sample come closest to `gx` and
 * `gy`, tied to `h0` by λ.
 */
export function solveScreenedPoisson(
  h0: Float32Array | Float64Array,
  gx: Float64Array,
  gy: Float64Array,
  nx: number,
  ny: number,
  lambda: number,
): Float64Array {
  const heights = new Float64Array(nx * ny);
  let sum = 0;
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) {
      const alongU = (i < nx - 1 ? (gx[k] ?? 0) : 0) - (i > 0 ? (gx[k - 1] ?? 0) : 0);
      const alongV = (j < ny - 1 ? (gy[k] ?? 0) : 0) - (j > 0 ? (gy[k - nx] ?? 0) : 0);
      heights[k] = lambda * (h0[k] ?? 0) - alongU - alongV;
      sum += h0[k] ?? 0;
    }
  }
  dct2d(heights, nx, ny, "forward");
  const [ofColumn, ofRow] = [eigenvalues(nx), eigenvalues(ny)];
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) heights[k] = (heights[k] ?? 0) / (lambda + (ofColumn[i] ?? 0) + (ofRow[j] ?? 0));
  }
  // The divergence sums to nothing, so the mean is that of h0, also for λ = 0.
  heights[0] = sum;
  dct2d(heights, nx, ny, "inverse");
  return heights;
}
