import { toDegrees } from "#foundation/basics/math/angles.ts";
import { angleOf } from "#foundation/basics/math/direction.ts";
import { cross2, dist2, dot2, length2, sub2 } from "#foundation/basics/math/vec2.ts";
import { entityRadius, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import type { DimensionKind, EntityMap } from "#foundation/model/sketch/sketch.ts";

import { dimensionEnds, lineEndpoints, pointPairOrLineEnds } from "./dimension-ends.ts";

type Measure = (entities: EntityMap, refs: readonly string[]) => number | undefined;

const MEASURES: Readonly<Record<DimensionKind, Measure>> = {
  distance: (entities, refs) => {
    const ends = dimensionEnds(entities, refs);
    return ends && dist2(...ends);
  },
  horizontalDistance: (entities, refs) => extentAlong(0, entities, refs),
  verticalDistance: (entities, refs) => extentAlong(1, entities, refs),
  radius: radiusOf,
  diameter: (entities, refs) => {
    const radius = radiusOf(entities, refs);
    return radius && 2 * radius;
  },
  angle: angleBetween,
};

/**
 * The value that the geometry gives a dimension, in millimetres or degrees; nothing when its references don't fit its
 * kind. It takes the entities by id, so that many dimensions of one sketch share the map.
 */
export const measureSketchDimension = (
  entities: EntityMap,
  kind: DimensionKind,
  refs: readonly string[],
): number | undefined => MEASURES[kind](entities, refs);

function extentAlong(axis: 0 | 1, entities: EntityMap, refs: readonly string[]): number | undefined {
  const ends = pointPairOrLineEnds(entities, refs);
  return ends && Math.abs(ends[1][axis] - ends[0][axis]);
}

function radiusOf(entities: EntityMap, [ref = ""]: readonly string[]): number | undefined {
  const entity = entities.get(ref);
  return isRoundEntity(entity) ? entityRadius(entities, entity) : undefined;
}

/** Between the directions in which two lines are drawn: from 0 to 180 degrees, and none for a line without length. */
function angleBetween(entities: EntityMap, [first = "", second = ""]: readonly string[]): number | undefined {
  const a = lineEndpoints(entities, first);
  const b = lineEndpoints(entities, second);
  if (!a || !b) return undefined;
  const u = sub2(a[1], a[0]);
  const v = sub2(b[1], b[0]);
  if (length2(u) === 0 || length2(v) === 0) return undefined;
  return toDegrees(angleOf([dot2(u, v), Math.abs(cross2(u, v))]));
}
