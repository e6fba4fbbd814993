/*
 * Drops a region bounded only by contours of one text when its sample point lies inside an even
 * number of them.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import type { SketchCurve } from "../../sketch/entity-curves.ts";

import type { Region } from "./nest-loops.ts";

/** Leaves out regions between the contours of one text where it has no ink, such as the inside of an "o". */
export function withoutTextGaps(regions: readonly Region[], curves: readonly SketchCurve[]): readonly Region[] {
  const texts = new Map<string, string>();
  const contours = new Map<string, Vec2[][]>();
  for (const { id, entityId, entity, curve } of curves) {
    if (entity.kind !== "text") continue;
    // Pieces of a region carry the curve's id, so this leads from a contour back to its text.
    texts.set(id, entityId);
    addToList(contours, entityId, sampleCurve(curve));
  }
  if (texts.size === 0) return regions;
  return regions.filter(({ outer, sample }) => {
    const [text, ...others] = new Set(outer.pieces.map(({ entityId }) => texts.get(entityId)));
    if (text === undefined || others.length > 0) return true;
    const around = contours.get(text)?.filter((polygon) => pointInPolygon(sample, polygon)) ?? [];
    // In an "o" the stroke lies within one contour and stays, while the hole lies within two and
    // goes.
    return around.length % 2 === 1;
  });
}
