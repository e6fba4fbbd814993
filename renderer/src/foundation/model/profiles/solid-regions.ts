import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { polygonBox, regionPolygon } from "./loop-polygon.ts";
import type { SketchProfile } from "./sketch-profile.ts";

/** The regions that are material when a sketch is read as a drawing: what lies in one is its hole, what lies in that solid again. */
export function solidRegions(regions: readonly SketchProfile[]): readonly SketchProfile[] {
  const around = regions
    .filter(({ holes }) => holes.length > 0)
    .map((region) => ({ region, polygon: regionPolygon(region.outer), box: polygonBox(regionPolygon(region.outer)) }));
  return regions.filter((region) => {
    const [x, y] = region.sample;
    const outside = around.filter(
      ({ region: other, polygon, box: [minX, minY, maxX, maxY] }) =>
        other !== region && x > minX && x < maxX && y > minY && y < maxY && pointInPolygon(region.sample, polygon),
    );
    return outside.length % 2 === 0;
  });
}
