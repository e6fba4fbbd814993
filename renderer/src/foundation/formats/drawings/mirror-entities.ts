/*
 * Mirrors a drawing about the middle of its own extent and reverses what depends on the sense of
 * rotation.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { isWholeTurn } from "./arcs.ts";
import type { DrawingEntity } from "./drawing-entity.ts";
import { drawingEntityExtentPoints } from "./extent-points.ts";

/** The drawing with left and right exchanged, in its place: mirrored twice it is as it was. */
export function mirrorDrawingEntities(entities: readonly DrawingEntity[]): readonly DrawingEntity[] {
  // Without entities these stay infinite, but then nothing is placed either.
  let [left, right] = [Infinity, -Infinity];
  for (const [x] of entities.flatMap(drawingEntityExtentPoints)) {
    left = Math.min(left, x);
    right = Math.max(right, x);
  }
  // With extents from 0 to 10, x = 3 goes to 7, and the extents stay the same.
  const place = ([x, y]: Vec2): Vec2 => [left + right - x, y];
  return entities.map((entity): DrawingEntity => {
    switch (entity.kind) {
      case "line":
        return { ...entity, a: place(entity.a), b: place(entity.b) };
      case "circle":
        return { ...entity, center: place(entity.center) };
      case "arc": {
        const { center, start, end } = entity;
        // An angle t becomes π - t, which reverses the sense, so start and end change places to
        // keep the arc counter-clockwise.
        return { ...entity, center: place(center), start: Math.PI - end, end: Math.PI - start };
      }
      case "polyline":
        // Left turns become right turns. Subtracting from 0 keeps a straight segment at 0 instead
        // of -0.
        return { ...entity, points: entity.points.map(place), bulges: entity.bulges.map((bulge) => 0 - bulge) };
      case "spline":
        return { ...entity, controlPoints: entity.controlPoints.map(place), fitPoints: entity.fitPoints.map(place) };
      case "ellipse": {
        const { center, major, start, end } = entity;
        // The major axis is mirrored too, so angles measured from it only change their sign: 0.3
        // to 1.2 becomes -1.2 to -0.3.
        const ends = isWholeTurn(end - start) ? { start, end } : { start: 0 - end, end: 0 - start };
        return { ...entity, center: place(center), major: [0 - major[0], major[1]], ...ends };
      }
      case "point":
        return { ...entity, p: place(entity.p) };
    }
  });
}
