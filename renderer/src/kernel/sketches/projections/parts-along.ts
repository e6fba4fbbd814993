import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { EntityMap, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { IN_PLACE } from "./follower.ts";

/** What trimming has left of a side at one of its ends; the side itself became a construction curve beneath it. */
export function partsAlong(entities: EntityMap, side: SketchEntity, end: string): readonly SketchEntity[] {
  const whole = side.construction ? entityCurve(entities, side) : undefined;
  if (!whole) return [];
  return [...entities.values()].filter((entity) => {
    if (entity.construction || entity.kind !== side.kind || !entityEndpoints(entity)?.includes(end)) return false;
    const part = entityCurve(entities, entity);
    return part && [0, 0.5, 1].every((t) => closestPointOnCurve(whole, curvePoint(part, t)).distance <= IN_PLACE);
  });
}
