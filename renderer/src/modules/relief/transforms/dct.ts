import { fftPlan } from "./fft-plan.ts";

/** Works in place on the two lines that begin at `a` and `b`, which may be the same. */
type PairTransform = (data: Float64Array, a: number, b: number, stride: number) => void;

/**
 * The cosine transform (DCT-II, not normalised) of lines of n values. Reordered, a line needs a Fourier transform of
 * only n, and two real lines fit into one.
 */
function dctPlan(n: number): { readonly forward: PairTransform; readonly inverse: PairTransform } {
  const fft = fftPlan(n);
  const cos = Float64Array.from({ length: n }, (_, k) => Math.cos((Math.PI * k) / (2 * n)));
  const sin = Float64Array.from({ length: n }, (_, k) => Math.sin((Math.PI * k) / (2 * n)));
  const [re, im] = [new Float64Array(n), new Float64Array(n)];
  const placeOf = (k: number): number => (k & 1 ? n - 1 - (k >> 1) : k >> 1);
  return {
    forward(data, a, b, stride) {
      for (let k = 0; k < n; k++) {
        re[placeOf(k)] = data[a + k * stride] ?? 0;
        im[placeOf(k)] = data[b + k * stride] ?? 0;
      }
      fft.forward(re, im);
      for (let k = 0; k < n; k++) {
        const mirror = (n - k) % n;
        const [c, s] = [(cos[k] ?? 0) / 2, (sin[k] ?? 0) / 2];
        data[a + k * stride] = ((re[k] ?? 0) + (re[mirror] ?? 0)) * c + ((im[k] ?? 0) - (im[mirror] ?? 0)) * s;
        data[b + k * stride] = ((im[k] ?? 0) + (im[mirror] ?? 0)) * c + ((re[mirror] ?? 0) - (re[k] ?? 0)) * s;
      }
    },
    inverse(data, a, b, stride) {
      for (let k = 0; k < n; k++) {
        const real = (data[a + k * stride] ?? 0) + (k > 0 ? (data[b + (n - k) * stride] ?? 0) : 0);
        const imaginary = (data[b + k * stride] ?? 0) - (k > 0 ? (data[a + (n - k) * stride] ?? 0) : 0);
        re[k] = real * (cos[k] ?? 0) - imaginary * (sin[k] ?? 0);
        im[k] = real * (sin[k] ?? 0) + imaginary * (cos[k] ?? 0);
      }
      fft.inverse(re, im);
      for (let k = 0; k < n; k++) {
        data[a + k * stride] = re[placeOf(k)] ?? 0;
        data[b + k * stride] = im[placeOf(k)] ?? 0;
      }
    },
  };
}

/** Transforms all rows, then all columns, in place. */
export function dct2d(data: Float64Array, nx: number, ny: number, direction: "forward" | "inverse"): void {
  const [rows, columns] = [dctPlan(nx)[direction], dctPlan(ny)[direction]];
  for (let j = 0; j < ny; j += 2) rows(data, j * nx, Math.min(j + 1, ny - 1) * nx, 1);
  for (let i = 0; i < nx; i += 2) columns(data, i, Math.min(i + 1, nx - 1), nx);
}
