import type { ReliefGrid } from "../relief.ts";

const FAR = 1e20;

/** The exact distance of every sample to the nearest seed, in samples; infinite without seeds. */
export function distanceTransform(nx: number, ny: number, seeds: Uint8Array): Float32Array {
  const squares = new Float64Array(nx * ny);
  for (let k = 0; k < squares.length; k++) squares[k] = seeds[k] ? 0 : FAR;
  const spread = parabolaEnvelope(Math.max(nx, ny));
  for (let i = 0; i < nx; i++) spread(squares, i, nx, ny);
  for (let j = 0; j < ny; j++) spread(squares, j * nx, 1, nx);
  return new Float32Array(squares.map((square) => (square < FAR / 2 ? Math.sqrt(square) : Infinity)));
}

/** Makes a function that replaces a line f by the least of (q − p)² + f(p) over all p. */
function parabolaEnvelope(longest: number) {
  const apexes = new Int32Array(longest);
  const values = new Float64Array(longest);
  const starts = new Float64Array(longest);
  return (data: Float64Array, offset: number, stride: number, n: number): void => {
    let last = -1;
    for (let p = 0; p < n; p++) {
      const value = data[offset + p * stride] ?? FAR;
      if (value >= FAR) continue;
      let start = -Infinity;
      for (; last >= 0; last--) {
        const k = apexes[last] ?? 0;
        start = (value + p * p - (values[last] ?? 0) - k * k) / (2 * (p - k));
        if (start > (starts[last] ?? 0)) break;
      }
      last++;
      apexes[last] = p;
      values[last] = value;
      starts[last] = start;
    }
    if (last < 0) return;
    for (let q = 0, at = 0; q < n; q++) {
      while (at < last && (starts[at + 1] ?? 0) < q) at++;
      data[offset + q * stride] = (q - (apexes[at] ?? 0)) ** 2 + (values[at] ?? 0);
    }
  };
}

/** How far each sample lies inside the mask, in mm. The grid's border counts as an edge of the mask. */
export function insetDistance({ nx, ny, px }: ReliefGrid, mask: Uint8Array): Float32Array {
  const outside = mask.map((inside) => 1 - inside);
  const distances = distanceTransform(nx, ny, outside);
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) distances[k] = Math.min(distances[k] ?? 0, i + 1, j + 1, nx - i, ny - j) * px;
  }
  return distances;
}

/** For every sample a seed that is the nearest or nearly so, handed on from neighbour to neighbour; else −1. */
export function nearestSeedIndex(nx: number, ny: number, seeds: Uint8Array): Int32Array {
  const nearest = new Int32Array(nx * ny).map((_, k) => (seeds[k] ? k : -1));
  const squares = new Float64Array(nx * ny).map((_, k) => (seeds[k] ? 0 : Infinity));
  const learn = (i: number, j: number, fromI: number, fromJ: number): void => {
    if (fromI < 0 || fromI >= nx || fromJ < 0 || fromJ >= ny) return;
    const seed = nearest[fromJ * nx + fromI] ?? -1;
    const k = j * nx + i;
    if (seed < 0 || seed === nearest[k]) return;
    const square = ((seed % nx) - i) ** 2 + (Math.floor(seed / nx) - j) ** 2;
    if (square >= (squares[k] ?? 0)) return;
    squares[k] = square;
    nearest[k] = seed;
  };
  for (const step of [1, -1, 1, -1]) {
    for (let j = step > 0 ? 0 : ny - 1; j >= 0 && j < ny; j += step) {
      for (let i = step > 0 ? 0 : nx - 1; i >= 0 && i < nx; i += step) {
        learn(i, j, i - step, j);
        learn(i, j, i, j - step);
        learn(i, j, i - step, j - step);
        learn(i, j, i + step, j - step);
      }
    }
  }
  return nearest;
}
