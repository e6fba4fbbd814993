import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { regionPolygon } from "../loop-polygon.ts";
import type { SketchProfile } from "../sketch-profile.ts";
import { solidRegions } from "../solid-regions.ts";

const hasHoles = ({ holes }: SketchProfile): boolean => holes.length > 0;

/**
 * The regions inside others that came about when an outline was redrawn after its source, as when the gap in a rim is
 * closed. Steps that use the whole sketch would fill them, where nothing was before.
 */
export function newOpenings(
  before: readonly SketchProfile[],
  after: readonly SketchProfile[],
): ReadonlySet<SketchProfile> {
  if (!after.some(hasHoles) || before.some(hasHoles)) return new Set();
  const solid = new Set(solidRegions(after));
  const filled = before.map(({ outer }) => regionPolygon(outer));
  return new Set(
    after.filter((region) => !solid.has(region) && !filled.some((polygon) => pointInPolygon(region.sample, polygon))),
  );
}
