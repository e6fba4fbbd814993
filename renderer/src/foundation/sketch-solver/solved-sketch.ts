/*
 * Reads the solved unknowns back into the records of a sketch. Unchanged records keep their
 * identity, so callers can tell by comparing references what a solve has moved.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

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
      // A point without unknowns in the geometry keeps its stored place.
      const x = point ? valueOf(point.x) : entity.x;
      const y = point ? valueOf(point.y) : entity.y;
      return x === entity.x && y === entity.y ? entity : { ...entity, x, y };
    }
    // Only points and circles take values from the unknowns here; other curves are passed through,
    // and change only as their points do.
    if (entity.kind !== "circle") return entity;
    const circle = geometry.circle(entity.id);
    const radius = circle ? valueOf(circle.radius) : entity.radius;
    return radius === entity.radius ? entity : { ...entity, radius };
  });
  const dimensions = mapChanged(sketch.dimensions, (dimension) => {
    // Dimensions without an evaluated value, such as reference ones, keep what they have.
    const value = dimensionValues.get(dimension.id) ?? dimension.value;
    return value === dimension.value ? dimension : { ...dimension, value };
  });
  if (entities === sketch.entities && dimensions === sketch.dimensions) return sketch;
  return { ...sketch, entities, dimensions };
}
