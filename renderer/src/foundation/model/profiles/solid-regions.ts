import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { polygonBox, regionPolygon } from "./loop-polygon.ts";
import { regionKeyText } from "./region-keys.ts";
import type { SketchProfile } from "./sketch-profile.ts";

/**
 * The regions that are material when a sketch is read as a drawing: what lies in one is its hole, what lies in that solid
 * again. The letter in a "®" is no hole of its ring, as texts have no regions where they have no ink.
 */
export const solidRegions = (
  regions: readonly SketchProfile[],
  asked: readonly SketchProfile[] = regions,
): readonly SketchProfile[] =>
  solidAmong(
    regions,
    ({ outer }) => regionPolygon(outer),
    ({ sample }) => sample,
    asked,
  );

/** The same for regions in other forms; outlines are asked only of those that have holes. */
export function solidAmong<Region extends { readonly key: string; readonly holes: readonly unknown[] }>(
  regions: readonly Region[],
  outlineOf: (region: Region) => readonly Vec2[],
  /** Any point inside. */
  pointIn: (region: Region) => Vec2,
  /** Of a large drawing mostly a few regions are in question. */
  asked: readonly Region[] = regions,
): readonly Region[] {
  const around = regions
    .filter(({ holes }) => holes.length > 0)
    .map((region) => {
      const polygon = outlineOf(region);
      return { region, text: regionKeyText(region.key), polygon, box: polygonBox(polygon) };
    });
  return asked.filter((region) => {
    const [x, y] = pointIn(region);
    const ownText = regionKeyText(region.key);
    const outside = around.filter(
      ({ region: other, text, polygon, box: [minX, minY, maxX, maxY] }) =>
        other !== region &&
        (text === undefined || text !== ownText) &&
        x > minX &&
        x < maxX &&
        y > minY &&
        y < maxY &&
        pointInPolygon([x, y], polygon),
    );
    return outside.length % 2 === 0;
  });
}
