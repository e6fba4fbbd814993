import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import type { Sketch } from "../../sketch/sketch.ts";
import { regionPolygon } from "../loop-polygon.ts";
import { regionKeyEntities } from "../region-keys.ts";
import type { SketchProfile } from "../sketch-profile.ts";

import { closedOutlines } from "./lasting-outlines.ts";

interface Drawn {
  readonly sketch: Sketch;
  /** What these curves are copies of, where all copies of an outline count as one and the same. */
  readonly originals: ReadonlyMap<string, string>;
  readonly curves: ReadonlyMap<string, unknown>;
  readonly regions: ReadonlyMap<string, SketchProfile>;
}

/** The closed outlines around a region; undefined where other curves may divide what lies in them. */
export type OutlinesAround = (region: SketchProfile) => readonly string[] | undefined;

/** In larger drawings, looking for all outlines would hold the window up. */
const MOST_REGIONS = 300;

/** For the regions of both drawings; only outlines that are in both count. */
export function outlinesAroundRegions(before: Drawn, after: Drawn): OutlinesAround {
  if (before.regions.size + after.regions.size > MOST_REGIONS) return () => undefined;
  const [old, now] = [outlinesByName(before), outlinesByName(after)];
  const lasting = [...old.keys()].filter((name) => now.has(name)).toSorted();
  const known = new Map<SketchProfile, readonly string[]>();
  for (const [{ regions }, outlines] of [
    [before, old],
    [after, now],
  ] as const) {
    const curves = new Set(
      lasting.flatMap((name) => outlines.get(name) ?? []).flatMap(({ key }) => regionKeyEntities(key)),
    );
    for (const region of regions.values()) {
      // A new hole leaves it the region that it was.
      if (!region.outer.pieces.every(({ entityId }) => curves.has(entityId))) continue;
      const isAround = (name: string): boolean =>
        (outlines.get(name) ?? []).some(({ outer }) => pointInPolygon(region.sample, regionPolygon(outer)));
      known.set(region, lasting.filter(isAround));
    }
  }
  return (region) => known.get(region);
}

function outlinesByName(drawn: Drawn): ReadonlyMap<string, readonly SketchProfile[]> {
  const nameOf = ({ key }: SketchProfile): string =>
    [...new Set(regionKeyEntities(key).map((id) => drawn.originals.get(id) ?? id))].toSorted().join("+");
  return groupBy(closedOutlines(drawn, drawn.curves.keys()).values(), nameOf);
}
