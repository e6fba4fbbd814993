import type { Vec2 } from "#foundation/basics/math/vec2.ts";

/** Heights of the scan lines, as fractions: unlikely to pass through a corner. */
const SCAN_LINES = [0.5003, 0.2503, 0.7503, 0.1253, 0.8753];

/**
 * A point inside the outer polygon and outside the holes: the middle of the widest gap on a line across them. Where the
 * polygons stand for curves, `roughness` says how much wider than nothing a gap has to be to lie inside the curves too.
 */
export function interiorSample(outer: readonly Vec2[], holes: readonly (readonly Vec2[])[], roughness = 0): Vec2 {
  let [minY, maxY] = [Infinity, -Infinity];
  for (const [, y] of outer) {
    minY = Math.min(minY, y);
    maxY = Math.max(maxY, y);
  }
  let widest = 0;
  let sample: Vec2 = outer[0] ?? [0, 0];
  for (const fraction of SCAN_LINES) {
    const y = minY + fraction * (maxY - minY);
    const crossings = [outer, ...holes].flatMap((polygon) => crossingsAt(y, polygon)).toSorted((a, b) => a - b);
    for (let i = 0; i + 1 < crossings.length; i += 2) {
      const left = crossings[i] ?? 0;
      const right = crossings[i + 1] ?? 0;
      if (right - left <= widest) continue;
      widest = right - left;
      sample = [(left + right) / 2, y];
    }
    if (widest > roughness) break;
  }
  return sample;
}

function crossingsAt(y: number, polygon: readonly Vec2[]): number[] {
  const crossings: number[] = [];
  let from = polygon.at(-1);
  for (const to of polygon) {
    if (from && from[1] > y !== to[1] > y) {
      crossings.push(from[0] + ((y - from[1]) * (to[0] - from[0])) / (to[1] - from[1]));
    }
    from = to;
  }
  return crossings;
}
