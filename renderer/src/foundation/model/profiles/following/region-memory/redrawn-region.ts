import { roundTo } from "#foundation/basics/math/round-to.ts";

import type { RegionMemoryEntry, Sketch } from "../../../sketch/sketch.ts";
import { polygonBox, regionPolygon } from "../../loop-polygon.ts";
import { regionKeyEntities } from "../../region-keys.ts";
import type { SketchProfile } from "../../sketch-profile.ts";

/** The region that took a lost one's place, and what speaks for it. */
export interface RedrawnRegion {
  readonly region: SketchProfile;
  readonly evidence: "geometry" | "edges" | "only";
  /** The entities on its edge that the lost one had too. */
  readonly edges: readonly string[];
}

/** As regions are remembered: to a millionth of a millimetre. */
const rounded = (value: number): number => roundTo(value, 6);

/** The region's fingerprint as it is now. */
export function regionMemoryOf({ key, sample, area, outer }: SketchProfile): RegionMemoryEntry {
  const [minU, minV, maxU, maxV] = polygonBox(regionPolygon(outer));
  return {
    key,
    sample: [rounded(sample[0]), rounded(sample[1])],
    area: rounded(area),
    box: [rounded(minU), rounded(minV), rounded(maxU), rounded(maxV)],
  };
}

/**
 * Finds a region again whose key is gone because its curves were drawn anew: by its place and size, by the curves that
 * are left of its edge, or because no other region is left. Nothing when several fit.
 */
export function findRedrawnRegion(
  key: string,
  candidates: readonly SketchProfile[],
  { entities, regionMemory }: Pick<Sketch, "entities" | "regionMemory">,
): RedrawnRegion | undefined {
  const remembered = regionMemory?.find((entry) => entry.key === key);
  const alike = remembered ? candidates.filter((region) => isAlike(regionMemoryOf(region), remembered)) : [];
  if (alike[0] && alike.length === 1) return { region: alike[0], evidence: "geometry", edges: [] };

  const before = regionKeyEntities(key);
  const present = new Set(entities.map(({ id }) => id));
  const edges = before.filter((id) => present.has(id));
  if (edges.length === 0) {
    const [region, another] = candidates;
    return region && !another ? { region, evidence: "only", edges } : undefined;
  }
  const sharing = candidates.flatMap((region) => {
    const around = regionKeyEntities(region.key);
    return edges.every((id) => around.includes(id)) ? [{ region, count: around.length }] : [];
  });
  const fitting = sharing.length > 1 ? sharing.filter(({ count }) => count === before.length) : sharing;
  return fitting[0] && fitting.length === 1 ? { region: fitting[0].region, evidence: "edges", edges } : undefined;
}

function isAlike(now: RegionMemoryEntry, remembered: RegionMemoryEntry): boolean {
  const [minU, minV, maxU, maxV] = remembered.box;
  const shift = 0.01 * Math.max(maxU - minU, maxV - minV, 1e-6);
  return (
    now.box.every((value, i) => Math.abs(value - (remembered.box[i] ?? Infinity)) <= shift) &&
    Math.abs(now.area - remembered.area) <= Math.max(1e-6, 0.01 * remembered.area)
  );
}
