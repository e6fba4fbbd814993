import type { Box2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";

import { sketchCurves } from "../../sketch/entity-curves.ts";
import { entityMap, type SketchFeature } from "../../sketch/sketch.ts";
import { polygonBox, regionPolygon } from "../loop-polygon.ts";
import { regionKeyEntities } from "../region-keys.ts";
import { boundaryIds, type SketchProfile } from "../sketch-profile.ts";
import { readySketchProfiles } from "../sketch-profiles.ts";
import { solidRegions } from "../solid-regions.ts";

import { lastingOutlines, type LastingOutlines } from "./lasting-outlines.ts";
import { outlinesAroundRegions, type OutlinesAround } from "./outlines-around.ts";
import { sourcesOfCopies } from "./sources-of-copies.ts";

export interface Drawing {
  readonly sketch: SketchFeature;
  readonly curves: ReadonlyMap<string, Curve2D>;
  readonly regions: ReadonlyMap<string, SketchProfile>;
  readonly solid: ReadonlySet<SketchProfile>;
  readonly boxes: ReadonlyMap<SketchProfile, Box2>;
  /** By the ids of copies whose pattern has another number of them now; empty unless these count as one. */
  readonly originals: ReadonlyMap<string, string>;
}

/** What an edit has changed about the regions of a sketch. */
export interface RegionChanges {
  readonly before: Drawing;
  readonly after: Drawing;
  /** The keys that name the same region as before. */
  readonly kept: ReadonlySet<string>;
  /** The old regions without such a key. */
  readonly lost: readonly SketchProfile[];
  /** The other new regions, and the curves that bound them and their holes. */
  readonly fresh: ReadonlyMap<SketchProfile, ReadonlySet<string>>;
  /** Those of them that have none of the old curves. */
  readonly drawnAnew: readonly SketchProfile[];
  /** Looked for when they are first needed. */
  readonly outlines: LastingOutlines;
  readonly outlinesAround: OutlinesAround;
}

/** Undefined for a large drawing whose regions nobody has looked for yet. */
export function regionChanges(previous: SketchFeature, edited: SketchFeature): RegionChanges | undefined {
  const [before, after] = [drawingOf(previous), drawingOf(edited, previous)];
  return before && after && changesBetween(before, after);
}

/** With the outlines of all copies in a pattern as one, where it has more or fewer of them now. */
export function changesOfCopies({ before, after }: RegionChanges): RegionChanges | undefined {
  const [old, now] = [originalsOf(before.sketch, after.sketch), originalsOf(after.sketch, before.sketch)];
  if (old.size + now.size === 0) return undefined;
  return changesBetween({ ...before, originals: old }, { ...after, originals: now });
}

/** Of the copies in patterns that have another number of them in the other sketch, or none. */
function originalsOf(sketch: SketchFeature, other: SketchFeature): ReadonlyMap<string, string> {
  const originals = new Map<string, string>();
  for (const pattern of sketch.patterns ?? []) {
    const present = other.patterns?.find(({ id }) => id === pattern.id);
    if (present?.created.length === pattern.created.length) continue;
    for (const [copy, source] of sourcesOfCopies(sketch, pattern)) originals.set(copy, source);
  }
  return originals;
}

function changesBetween(before: Drawing, after: Drawing): RegionChanges {
  const outlinesAround = outlinesAroundRegions(before, after);
  const kept = keptKeys(before, after, outlinesAround);
  const lost = [...before.regions.values()].filter(({ key }) => !kept.has(key));
  const added = [...after.regions.values()].filter(({ key }) => !kept.has(key));
  let outlines: LastingOutlines | undefined;
  return {
    before,
    after,
    kept,
    lost,
    fresh: new Map(added.map((region) => [region, new Set(boundaryIds(region))])),
    drawnAnew: added.filter(({ key }) => !regionKeyEntities(key).some((id) => before.curves.has(id))),
    get outlines() {
      return (outlines ??= lastingOutlines({ ...before, changed: lost }, { ...after, changed: added }));
    },
    outlinesAround,
  };
}

/**
 * Keys that count regions with the same curves, as "c1+c2#0", pass to their neighbours when one is added or goes; others
 * pass to another part of outlines that have changed places.
 */
function keptKeys(
  { regions: before }: Drawing,
  { regions: after }: Drawing,
  outlinesAround: OutlinesAround,
): ReadonlySet<string> {
  const [alikeBefore, alikeNow] = [before, after].map((regions) => groupBy(regions.keys(), withoutCount));
  const isSamePart = (key: string): boolean => {
    const [then, now] = [before, after].map((regions) => {
      const region = regions.get(key);
      return region && outlinesAround(region)?.join(" ");
    });
    return then === undefined || now === undefined || then === now;
  };
  const isKept = (key: string): boolean =>
    before.has(key) &&
    alikeBefore?.get(withoutCount(key))?.length === alikeNow?.get(withoutCount(key))?.length &&
    isSamePart(key);
  return new Set([...after.keys()].filter(isKept));
}

const withoutCount = (key: string): string => key.replace(/#.*/, "");

/** Lines that were turned round since the previous sketch count in their old direction. */
function drawingOf(sketch: SketchFeature, previous = sketch): Drawing | undefined {
  const profiles = readySketchProfiles(sketch);
  if (!profiles) return undefined;
  const regions = new Map(profiles.map((region) => [region.key, region]));
  const boxes = new Map(profiles.map((region) => [region, polygonBox(regionPolygon(region.outer))]));
  const [now, earlier] = [entityMap(sketch), entityMap(previous)];
  const isTurned = (id: string): boolean => {
    const [line, old] = [now.get(id), earlier.get(id)];
    return line?.kind === "line" && old?.kind === "line" && (line.a === old.b || line.b === old.a);
  };
  const curves = new Map(sketchCurves(sketch).map(({ id, curve }) => [id, isTurned(id) ? reverseCurve(curve) : curve]));
  return { sketch, curves, regions, solid: new Set(solidRegions(profiles)), boxes, originals: new Map() };
}
