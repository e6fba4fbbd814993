/*
 * Sorts the entities of a sketch by the shape that their points belong to and finds the upright
 * box around each shape. The boxes can then be read along either axis and compared. Touching sides
 * count differently in the two comparisons: isWithin allows them, doOverlap doesn't.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type EntityMap, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { PointGroups } from "../problem/point-groups.ts";

/** What curves join, with the room that it takes. */
export interface Figure {
  readonly shape: ReadonlySet<string>;
  readonly box: Box;
}

export function figuresOf(sketch: Sketch, shapes: PointGroups): readonly Figure[] {
  const entities = entityMap(sketch);
  // A curve goes by the first of its points, which is enough as a shape holds all points that its
  // curves join. What has no points of its own goes by its own id.
  const drawn = groupBy(sketch.entities, ({ id }) => shapes.of(entityPointIds(entities.get(id))[0] ?? id));
  return [...drawn].map(([shape, own]) => ({ shape, box: boxAround(own, entities) }));
}

export type Axis = 0 | 1;

export type Box = readonly [left: number, low: number, right: number, high: number];

export const lowOf = (box: Box, axis: Axis): number => box[axis];
export const highOf = (box: Box, axis: Axis): number => box[axis === 0 ? 2 : 3];

function boxAround(drawn: readonly SketchEntity[], entities: EntityMap): Box {
  // Starts inside out, so that the first point sets all four sides.
  const box: [number, number, number, number] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const entity of drawn) {
    const radius = radiusOf(entity, entities);
    for (const id of entity.kind === "point" ? [entity.id] : entityPointIds(entity)) {
      // Only the centre reaches out, and by the full circle even for an arc: a centre at [0, 50]
      // with radius 110 takes heights from -60 to 160.
      const reach = "center" in entity && entity.center === id ? radius : 0;
      const [x, y] = pointOf(entities, id) ?? [0, 0];
      box[0] = Math.min(box[0], x - reach);
      box[1] = Math.min(box[1], y - reach);
      box[2] = Math.max(box[2], x + reach);
      box[3] = Math.max(box[3], y + reach);
    }
  }
  return box;
}

function radiusOf(entity: SketchEntity, entities: EntityMap): number {
  if (entity.kind === "circle") return entity.radius;
  if (entity.kind !== "arc") return 0;
  const [center, start] = [pointOf(entities, entity.center), pointOf(entities, entity.start)];
  return center && start ? dist2(center, start) : 0;
}

export const isWithin = (outer: Box, inner: Box): boolean =>
  outer[0] <= inner[0] && outer[1] <= inner[1] && outer[2] >= inner[2] && outer[3] >= inner[3];

/**
 * The box [0, 0, 10, 10] doesn't overlap [10, 0, 20, 10], since 10 < 10 fails.
 */
export const doOverlap = (one: Box, other: Box): boolean =>
  one[0] < other[2] && other[0] < one[2] && one[1] < other[3] && other[1] < one[3];
