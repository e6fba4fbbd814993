/*
 * Multiplies the positions and lengths of a drawing by a factor and then shifts it, while angles,
 * bulges, ratios, knots and weights stay as they are.
 */
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { DrawingEntity } from "./drawing-entity.ts";

/** The entities in another unit, and then moved. */
export function scaleDrawingEntities(
  entities: readonly DrawingEntity[],
  factor: number,
  offset: Vec2 = [0, 0],
): readonly DrawingEntity[] {
  // The offset is in the new unit: factor 10 and offset [5, -7] take [2, 1] to [25, 3].
  const place = (point: Vec2): Vec2 => add2(scale2(point, factor), offset);
  return entities.map((entity): DrawingEntity => {
    switch (entity.kind) {
      case "line":
        return { ...entity, a: place(entity.a), b: place(entity.b) };
      case "circle":
      case "arc":
        return { ...entity, center: place(entity.center), radius: entity.radius * factor };
      case "polyline":
        return { ...entity, points: entity.points.map(place) };
      case "spline":
        return { ...entity, controlPoints: entity.controlPoints.map(place), fitPoints: entity.fitPoints.map(place) };
      case "ellipse":
        // The major axis is measured from the centre, so the offset must not be added to it.
        return { ...entity, center: place(entity.center), major: scale2(entity.major, factor) };
      case "point":
        return { ...entity, p: place(entity.p) };
    }
  });
}
