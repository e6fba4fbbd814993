/*
 * Gives a few points of an entity from which a rough box can be taken, without tracing any curve.
 */
import { add2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { DrawingEntity } from "./drawing-entity.ts";

/** Points that tell roughly how far an entity reaches. */
export function drawingEntityExtentPoints(entity: DrawingEntity): readonly Vec2[] {
  switch (entity.kind) {
    case "line":
      return [entity.a, entity.b];
    case "circle":
    case "arc":
      // Two opposite corners of the box around the full circle, also for an arc: centre [4, 2] and
      // radius 3 give [7, 5] and [1, -1].
      return [entity.radius, -entity.radius].map((reach) => add2(entity.center, [reach, reach]));
    case "polyline":
      return entity.points;
    case "spline":
      return [...entity.controlPoints, ...entity.fitPoints];
    case "ellipse":
      return [entity.center, add2(entity.center, entity.major)];
    case "point":
      return [entity.p];
  }
}
