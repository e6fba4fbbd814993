import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import type { Sketch } from "../../sketch/sketch.ts";
import { regionPolygon } from "../loop-polygon.ts";
import { regionKeyEntities } from "../region-keys.ts";
import { boundaryIds, type SketchProfile } from "../sketch-profile.ts";

import { closedOutlines } from "./lasting-outlines.ts";

interface Drawn {
  readonly sketch: Sketch;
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
  const [old, now] = [closedOutlines(before, before.curves.keys()), closedOutlines(after, after.curves.keys())];
  const lasting = [...old.keys()].filter((key) => now.has(key)).toSorted();
  const curves = new Set(lasting.flatMap(regionKeyEntities));
  const known = new Map<SketchProfile, readonly string[]>();
  for (const [{ regions }, outlines] of [
    [before, old],
    [after, now],
  ] as const) {
    for (const region of regions.values()) {
      if (!boundaryIds(region).every((id) => curves.has(id))) continue;
      const isAround = (key: string): boolean => {
        const outline = outlines.get(key);
        return outline !== undefined && pointInPolygon(region.sample, regionPolygon(outline.outer));
      };
      known.set(region, lasting.filter(isAround));
    }
  }
  return (region) => known.get(region);
}
