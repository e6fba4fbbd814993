/*
 * Turns the tangent at an end of a curve so that it points into the curve, and gives nothing when
 * the entity is missing or has no curve.
 */
import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveTangent } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import type { EntityMap } from "#foundation/model/sketch/sketch.ts";

/** In which a curve leaves one of its ends. */
export function directionFromEnd(entities: EntityMap, id: string, end: string): Vec2 | undefined {
  const entity = entities.get(id);
  const curve = entity && entityCurve(entities, entity);
  if (!curve) return undefined;
  // At 1 the tangent points out past the end, hence the minus. An id other than the first end
  // counts as the last.
  return entityEndpoints(entity)?.[0] === end ? curveTangent(curve, 0) : scale2(curveTangent(curve, 1), -1);
}
