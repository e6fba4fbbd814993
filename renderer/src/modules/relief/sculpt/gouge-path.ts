/*
 * Works out the cut of each segment into a scratch array, keeping the deepest at each sample, and
 * only then lowers the grid. Subtracting segment by segment would cut twice where two of them
 * meet.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { smoothstep } from "#foundation/basics/math/smoothstep.ts";
import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { polylineLength } from "#foundation/geometry/curves/polyline.ts";

import { boxOf, forSamplesIn } from "../grid/grid-extent.ts";
import type { HeightGrid } from "../relief.ts";

export interface Gouge {
  readonly path: readonly Vec2[];
  readonly width: number;
  readonly depth: number;
  readonly shape: "round" | "v";
  /** The share of the path, at either end, over which the cut runs out. */
  readonly taper: number;
}

/** Cuts a groove along the path, and counts its samples. */
export function gougePath(grid: HeightGrid, { path, width, depth, shape, taper }: Gouge): number {
  const total = polylineLength(path);
  if (total <= 0) return 0;
  const radius = width / 2;
  const depths = new Float64Array(grid.heights.length);
  let before = 0;
  for (const [at, to] of path.slice(1).entries()) {
    const from = path[at] ?? to;
    const [du, dv] = sub2(to, from);
    const length = dist2(from, to);
    const start = before;
    forSamplesIn(grid, boxOf([from, to]), radius, (k, u, v) => {
      // The nearest point of the segment, as a share from 0 to 1. Repeated points give 0 / 0,
      // which `|| 0` turns into the start.
      const share = clamp(((u - from[0]) * du + (v - from[1]) * dv) / length ** 2 || 0, 0, 1);
      const aside = Math.hypot(u - from[0] - share * du, v - from[1] - share * dv) / radius;
      if (aside >= 1) return;
      const arc = start + share * length;
      // With length 8 and taper 0.25 the run-out is 2 long: at arc 1 the cut has half its depth,
      // at the very ends none.
      const fall = taper > 0 ? smoothstep(Math.min(arc, total - arc) / (taper * total)) : 1;
      depths[k] = Math.max(depths[k] ?? 0, depth * fall * (shape === "v" ? 1 - aside : Math.sqrt(1 - aside ** 2)));
    });
    before += length;
  }
  let changed = 0;
  depths.forEach((cut, k) => {
    if (cut <= 0) return;
    // An unknown sample is cut from height 0 and is known afterwards.
    grid.heights[k] = (grid.heights[k] || 0) - cut;
    changed++;
  });
  return changed;
}
