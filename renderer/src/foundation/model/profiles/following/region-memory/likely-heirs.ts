import type { RegionMemoryEntry } from "../../../sketch/sketch.ts";
import { regionKeyEntities } from "../../region-keys.ts";
import type { SketchProfile } from "../../sketch-profile.ts";
import { contains } from "../../succession/region-places.ts";

interface Heir<Lost> {
  readonly lost: Lost;
  readonly region: SketchProfile;
}

/**
 * New regions that may stand for lost ones, the likeliest first. Where curves cross in another order, or a new one
 * divides a region, what is in its place lies between other curves than before, but not between other ones only.
 */
export function likelyHeirs<Lost extends Pick<RegionMemoryEntry, "key" | "sample">>(
  lostOnes: readonly Lost[],
  regions: readonly SketchProfile[],
): readonly Heir<Lost>[] {
  const edges = regions.map((region) => ({ region, curves: regionKeyEntities(region.key) }));
  return lostOnes
    .flatMap((lost) => {
      const before = new Set(regionKeyEntities(lost.key));
      return edges.flatMap(({ region, curves }) => {
        const common = curves.filter((id) => before.has(id)).length / Math.max(curves.length, before.size);
        const likeness = common > 0 && contains(region, lost.sample) ? 1 + common : common;
        return likeness > 0.5 ? [{ lost, region, likeness }] : [];
      });
    })
    .toSorted((a, b) => b.likeness - a.likeness);
}
