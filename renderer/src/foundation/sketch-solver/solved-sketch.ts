import { dist2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { entityMap, pointOf, type EntityMap, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";

import type { ValueOf } from "./problem/equations.ts";
import type { SolverGeometry } from "./problem/solver-geometry.ts";

/** The sketch with solved values. Every record, and every list, in which nothing changed stays the same. */
export function solvedSketch(
  sketch: Sketch,
  geometry: SolverGeometry,
  valueOf: ValueOf,
  dimensionValues: ReadonlyMap<string, number>,
): Sketch {
  const entities = mapChanged(sketch.entities, (entity) => {
    if (entity.kind === "point") {
      const point = geometry.point(entity.id);
      const x = point ? valueOf(point.x) : entity.x;
      const y = point ? valueOf(point.y) : entity.y;
      return x === entity.x && y === entity.y ? entity : { ...entity, x, y };
    }
    if (entity.kind !== "circle") return entity;
    const circle = geometry.circle(entity.id);
    const radius = circle ? valueOf(circle.radius) : entity.radius;
    return radius === entity.radius ? entity : { ...entity, radius };
  });
  const dimensions = mapChanged(sketch.dimensions, (dimension) => {
    const value = dimensionValues.get(dimension.id) ?? dimension.value;
    return value === dimension.value ? dimension : { ...dimension, value };
  });
  if (entities === sketch.entities && dimensions === sketch.dimensions) return sketch;
  return { ...sketch, entities, dimensions };
}

/** Curves smaller than this are none any more. */
const SMALLEST_SIZE = 1e-6;

/** Whether a curve has shrunk to nothing. */
export function isCollapsed(sketch: Sketch): boolean {
  const entities = entityMap(sketch);
  return sketch.entities.some((entity) => !(sizeOf(entities, entity) >= SMALLEST_SIZE));
}

/**
 * Whether a drag has shrunk a curve to less than a hand can draw: nobody would see it again. Curves that were that small
 * before may stay so.
 */
export function isDraggedAway(sketch: Sketch, before: Sketch): boolean {
  const entities = entityMap(sketch);
  return sketch.entities.some((entity) => {
    const size = sizeOf(entities, entity);
    return !(size >= MIN_SKETCH_SIZE / 2) && !(size >= sizeOf(entityMap(before), entity) / 2);
  });
}

/** The least extent that a curve must have; points, texts and splines need none. */
function sizeOf(entities: EntityMap, entity: SketchEntity): number {
  const distance = (a: string, b: string): number => {
    const start = pointOf(entities, a);
    const end = pointOf(entities, b);
    return start && end ? dist2(start, end) : Number.NaN;
  };
  switch (entity.kind) {
    case "line":
      return distance(entity.a, entity.b);
    case "circle":
      return entity.radius;
    case "arc":
      return distance(entity.center, entity.start);
    case "ellipse":
    case "ellipticArc":
      return Math.min(distance(entity.center, entity.major), distance(entity.center, entity.minor));
    case "point":
    case "spline":
    case "text":
      return Infinity;
  }
}
