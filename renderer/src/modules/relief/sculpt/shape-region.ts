import { insetDistance } from "../grid/distances.ts";
import { rasterizeOutline } from "../grid/inside-mask.ts";
import type { HeightGrid, Loops } from "../relief.ts";

import { combineHeight, profileCurve, type CombineMode, type Profile, type StandingBase } from "./profiles.ts";

export interface RegionShape {
  readonly profile: Profile;
  readonly height: number;
  /** From the edge to the crest; without it the crest runs along the middle of the region. */
  readonly width?: number | undefined;
  readonly base: StandingBase;
  readonly mode: CombineMode;
}

/** Raises the region by a profile that rises from its edge, and counts its samples. */
export function shapeRegion(
  grid: HeightGrid,
  loops: Loops,
  { profile, height, width, base, mode }: RegionShape,
): number {
  const { px, heights } = grid;
  const mask = rasterizeOutline(grid, loops);
  const distances = insetDistance(grid, mask);
  const reach = width ?? distances.reduce((a, b) => Math.max(a, b), 0);
  const curve = profileCurve(profile);
  let changed = 0;
  for (let k = 0; k < mask.length; k++) {
    if (!mask[k]) continue;
    const t = Math.min(1, ((distances[k] ?? 0) - px / 2) / reach);
    heights[k] = combineHeight(mode, base, heights[k] ?? NaN, height * curve(t));
    changed++;
  }
  return changed;
}
