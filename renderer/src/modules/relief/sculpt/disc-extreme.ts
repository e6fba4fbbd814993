import type { ReliefGrid } from "../relief.ts";

/** For each sample the largest or smallest known value within `radius` samples; NaN where none is known. */
export function discExtreme(
  { nx, ny }: ReliefGrid,
  values: Float32Array,
  radius: number,
  extreme: "max" | "min",
): Float32Array {
  const sign = extreme === "max" ? 1 : -1;
  const signed = values.map((value) => (Number.isNaN(value) ? -Infinity : sign * value));
  const largest = new Float32Array(values.length).fill(-Infinity);
  const square = radius * radius + 1e-9;
  // A row's running maximum is widened step by step, and handed to each row whose disc is that wide there.
  const running = new Float32Array(nx);
  for (let j = 0; j < ny; j++) {
    running.set(signed.subarray(j * nx, (j + 1) * nx));
    let width = 0;
    for (let dj = Math.min(ny - 1, Math.floor(Math.sqrt(square))); dj >= 0; dj--) {
      while (width < nx - 1 && (width + 1) ** 2 + dj * dj <= square) {
        width++;
        raise(running, 0, signed, j * nx + width, nx - width);
        raise(running, width, signed, j * nx, nx - width);
      }
      if (j - dj >= 0) raise(largest, (j - dj) * nx, running, 0, nx);
      if (dj > 0 && j + dj < ny) raise(largest, (j + dj) * nx, running, 0, nx);
    }
  }
  return largest.map((value) => (value === -Infinity ? NaN : sign * value));
}

function raise(target: Float32Array, at: number, source: Float32Array, from: number, count: number): void {
  for (let k = 0; k < count; k++) {
    const value = source[from + k] ?? 0;
    if (value > (target[at + k] ?? 0)) target[at + k] = value;
  }
}
