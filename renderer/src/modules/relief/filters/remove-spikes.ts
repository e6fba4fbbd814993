import type { HeightGrid } from "../relief.ts";

/** Makes samples unknown that lie more than `threshold` mm from the median around them, and counts them. */
export function removeSpikes({ nx, ny, heights }: HeightGrid, threshold: number, radius = 2): number {
  const before = heights.slice();
  const around = new Float32Array((2 * radius + 1) ** 2);
  let removed = 0;
  for (let j = 0, k = 0; j < ny; j++) {
    for (let i = 0; i < nx; i++, k++) {
      const height = before[k] ?? NaN;
      let count = 0;
      let far = 0;
      for (let y = Math.max(0, j - radius); y <= Math.min(ny - 1, j + radius); y++) {
        for (let x = Math.max(0, i - radius); x <= Math.min(nx - 1, i + radius); x++) {
          const other = before[y * nx + x] ?? NaN;
          if (Number.isNaN(other)) continue;
          around[count++] = other;
          if (Math.abs(other - height) > threshold) far++;
        }
      }
      // The median can only be far when half of the window is, which spares nearly all the sorting.
      if (count < 3 || 2 * far < count) continue;
      const sorted = around.subarray(0, count).toSorted();
      const median = ((sorted[(count - 1) >> 1] ?? 0) + (sorted[count >> 1] ?? 0)) / 2;
      if (Math.abs(height - median) <= threshold) continue;
      heights[k] = NaN;
      removed++;
    }
  }
  return removed;
}
