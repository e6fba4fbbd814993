import type { Box2 } from "#foundation/basics/math/vec2.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";

import type { Sketch } from "../../../sketch/sketch.ts";
import { polygonBox, regionPolygon } from "../../loop-polygon.ts";
import type { ProfilePiece, SketchProfile } from "../../sketch-profile.ts";
import { sketchProfiles } from "../../sketch-profiles.ts";
import { solidRegions } from "../../solid-regions.ts";
import { isAround } from "../../succession/region-places.ts";

/** A region of which some curves are only in one of two drawings. */
export interface ChangedRegion {
  readonly region: SketchProfile;
  readonly box: Box2;
  /** The curves in question, with the region to their left. */
  readonly edges: readonly ProfilePiece[];
  /** Of a region that was lost earlier nobody knows. */
  readonly isSolid: boolean | undefined;
}

export type IdTest = (id: string) => boolean;

export function changedRegions(regions: readonly SketchProfile[], isWanted: IdTest): readonly ChangedRegion[] {
  const changed = regions.filter(({ outer }) => outer.pieces.some(({ entityId }) => isWanted(entityId)));
  const solid = new Set(changed.length > 0 ? solidRegions(regions, changed) : []);
  return changed.map((region) => changedRegion(region, isWanted, solid.has(region)));
}

export const changedRegion = (region: SketchProfile, isWanted: IdTest, isSolid?: boolean): ChangedRegion => ({
  region,
  box: polygonBox(regionPolygon(region.outer)),
  edges: region.outer.pieces.filter(({ entityId }) => isWanted(entityId)),
  isSolid,
});

/** The regions that earlier edits have left open, as they were. */
export const openOutlines = ({ regionMemory = [] }: Sketch): readonly SketchProfile[] =>
  regionMemory.flatMap(({ key, outline }) => {
    const regions = outline ? sketchProfiles({ entities: outline }) : [];
    return regions.length === 1 && regions[0]?.key === key ? regions : [];
  });

export const takesPlaceOf = (region: ChangedRegion, old: ChangedRegion): boolean =>
  (old.isSolid ?? region.isSolid) === region.isSolid &&
  boxesOverlap(region.box, old.box, 0) &&
  (isAround(region.region, old.region.sample) || isAround(old.region, region.region.sample));
