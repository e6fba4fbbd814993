/**
 * Computes discrete Fourier transforms in place on separate real and imaginary arrays of length n.
 * A power of two goes to `radix2`; another length goes to `bluestein`, which turns the transform
 * into a convolution and asks `fftPlan` for a power of two, so the recursion ends after one step.
 * Tables are worked out once per plan, and a Bluestein plan also keeps work arrays that its calls
 * share. Scaling by 1/n happens in `inverse`.
 */
type Transform = (re: Float64Array, im: Float64Array) => void;

/** The discrete Fourier transform of one size, in place. */
export interface FftPlan {
  /** Not normalised. */
  readonly forward: Transform;
  readonly inverse: Transform;
}

export function fftPlan(n: number): FftPlan {
  const forward = (n & (n - 1)) === 0 ? radix2(n) : bluestein(n);
  return {
    forward,
    inverse(re, im) {
      // With the parts swapped, the forward transform runs backwards.
      forward(im, re);
      for (let k = 0; k < n; k++) {
        re[k] = (re[k] ?? 0) / n;
        im[k] = (im[k] ?? 0) / n;
      }
    },
  };
}

function radix2(n: number): Transform {
  const cos = Float64Array.from({ length: n >> 1 }, (_, k) => Math.cos((2 * Math.PI * k) / n));
  const sin = Float64Array.from({ length: n >> 1 }, (_, k) => -Math.sin((2 * Math.PI * k) / n));
  const reversed = new Uint32Array(n);
  // Takes the entry of k >> 1, moves it down one bit and puts the lowest bit of k on top. With n =
  // 8 and k = 6, reversed[3] is 6, so the entry is 6 >> 1 = 3: binary 110 becomes 011.
  for (let k = 1; k < n; k++) reversed[k] = ((reversed[k >> 1] ?? 0) >> 1) | (k & 1 ? n >> 1 : 0);
  const permute = (values: Float64Array): void => {
    for (let k = 0; k < n; k++) {
      const other = reversed[k] ?? 0;
      if (other <= k) continue;
      const value = values[k] ?? 0;
      values[k] = values[other] ?? 0;
      values[other] = value;
    }
  };
  return (re, im) => {
    permute(re);
    permute(im);
    for (let half = 1, step = n >> 1; half < n; half *= 2, step >>= 1) {
      for (let block = 0; block < n; block += 2 * half) {
        for (let u = block, at = 0; u < block + half; u++, at += step) {
          const v = u + half;
          const tRe = (re[v] ?? 0) * (cos[at] ?? 0) - (im[v] ?? 0) * (sin[at] ?? 0);
          const tIm = (re[v] ?? 0) * (sin[at] ?? 0) + (im[v] ?? 0) * (cos[at] ?? 0);
          const uRe = re[u] ?? 0;
          const uIm = im[u] ?? 0;
          re[v] = uRe - tRe;
          im[v] = uIm - tIm;
          re[u] = uRe + tRe;
          im[u] = uIm + tIm;
        }
      }
    }
  };
}

/** Any size, as a convolution with a chirp, which is done at a power of two. */
function bluestein(n: number): Transform {
  // The convolution has lags from -(n - 1) to n - 1, and 2n - 1 places keep them from wrapping
  // onto each other: n = 6 needs 11 and gets m = 16.
  const m = 2 ** Math.ceil(Math.log2(2 * n - 1));
  const inner = fftPlan(m);
  // Taking k² modulo 2n keeps the angle exact.
  const angles = Float64Array.from({ length: n }, (_, k) => (-Math.PI * ((k * k) % (2 * n))) / n);
  const [chirpRe, chirpIm] = [angles.map(Math.cos), angles.map(Math.sin)];
  const [kernelRe, kernelIm] = [new Float64Array(m), new Float64Array(m)];
  for (let k = 0; k < n; k++) {
    // Negative lags sit at the end of the array: with n = 6 and m = 16, k = 1 also fills place 15.
    kernelRe[k] = kernelRe[(m - k) % m] = chirpRe[k] ?? 0;
    kernelIm[k] = kernelIm[(m - k) % m] = -(chirpIm[k] ?? 0);
  }
  inner.forward(kernelRe, kernelIm);
  const [workRe, workIm] = [new Float64Array(m), new Float64Array(m)];
  return (re, im) => {
    multiply(re, im, chirpRe, chirpIm);
    // Places from n on still hold the output of the last call and must be zero again.
    workRe.fill(0, n).set(re);
    workIm.fill(0, n).set(im);
    inner.forward(workRe, workIm);
    multiply(workRe, workIm, kernelRe, kernelIm);
    inner.inverse(workRe, workIm);
    re.set(workRe.subarray(0, n));
    im.set(workIm.subarray(0, n));
    multiply(re, im, chirpRe, chirpIm);
  };
}

function multiply(re: Float64Array, im: Float64Array, byRe: Float64Array, byIm: Float64Array): void {
  for (let k = 0; k < re.length; k++) {
    const real = re[k] ?? 0;
    re[k] = real * (byRe[k] ?? 0) - (im[k] ?? 0) * (byIm[k] ?? 0);
    im[k] = real * (byIm[k] ?? 0) + (im[k] ?? 0) * (byRe[k] ?? 0);
  }
}
