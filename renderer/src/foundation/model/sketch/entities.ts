/*
 * Answers questions about a single sketch entity: which family it belongs to, which points it
 * refers to, where it ends and how large its radius is. Points are given as ids, and only the
 * radius looks them up in the entity map. The family tests and the point lists also take
 * undefined, so the result of a failed lookup can be passed straight in.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";

import {
  pointOf,
  type ArcEntity,
  type CircleEntity,
  type CurveEntity,
  type EllipseEntity,
  type EllipticArcEntity,
  type EntityMap,
  type SketchEntity,
} from "./sketch.ts";

/** Everything but points, texts included. */
export const isCurveEntity = (entity: SketchEntity | undefined): entity is CurveEntity =>
  entity !== undefined && entity.kind !== "point";

export const isRoundEntity = (entity: SketchEntity | undefined): entity is CircleEntity | ArcEntity =>
  entity?.kind === "circle" || entity?.kind === "arc";

export const isEllipticEntity = (entity: SketchEntity | undefined): entity is EllipseEntity | EllipticArcEntity =>
  entity?.kind === "ellipse" || entity?.kind === "ellipticArc";

/** The points that a curve is built on; none for a point, which stands for itself. */
export function entityPointIds(entity: SketchEntity | undefined): readonly string[] {
  switch (entity?.kind) {
    case "line":
      return [entity.a, entity.b];
    case "circle":
      return [entity.center];
    case "arc":
      return [entity.center, entity.start, entity.end];
    case "ellipse":
      return [entity.center, entity.major, entity.minor];
    case "ellipticArc":
      return [entity.center, entity.major, entity.minor, entity.start, entity.end];
    case "spline":
      // Handles may hold null where a point has none, and those are dropped: points c and east
      // with handles north and null give c, east, north. Without handles the stored list itself is
      // returned, not a copy.
      return entity.handles ? [...entity.points, ...entity.handles.filter((id) => id !== null)] : entity.points;
    case "text":
      return [entity.anchor];
    case "point":
    case undefined:
      break;
  }
  return [];
}

/** Where an open curve begins and ends; a closed spline names its one end twice. */
export function entityEndpoints(entity: SketchEntity | undefined): readonly [first: string, last: string] | undefined {
  switch (entity?.kind) {
    case "line":
      return [entity.a, entity.b];
    case "arc":
    case "ellipticArc":
      return [entity.start, entity.end];
    case "spline": {
      const first = entity.points[0];
      const last = entity.points.at(-1);
      // A spline with fewer than two points has no ends, as its single point would otherwise be
      // named as both.
      return entity.points.length > 1 && first !== undefined && last !== undefined ? [first, last] : undefined;
    }
    case "point":
    case "circle":
    case "ellipse":
    case "text":
    case undefined:
      break;
  }
  return undefined;
}

/** An arc without a centre or a start has none: 0. */
export function entityRadius(entities: EntityMap, entity: CircleEntity | ArcEntity): number {
  // A circle stores its radius, but an arc derives it from the centre and the start. The end point
  // has no say: centre (1, 1) and start (11, 1) give 10 wherever the end lies.
  if (entity.kind === "circle") return entity.radius;
  const center = pointOf(entities, entity.center);
  const start = pointOf(entities, entity.start);
  return center && start ? dist2(center, start) : 0;
}
