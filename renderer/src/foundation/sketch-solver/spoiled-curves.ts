import { dist2, dot2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type EntityMap, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

// A solution can meet every constraint and still be none that anybody wants.

/** Curves smaller than this are none any more. */
const SMALLEST_SIZE = 1e-6;

/** Whether a curve has shrunk to nothing. */
export function isCollapsed(sketch: Sketch): boolean {
  const entities = sketchIndex(sketch).entities;
  return sketch.entities.some((entity) => !(sizeOf(entities, entity) >= SMALLEST_SIZE));
}

/**
 * Whether a drag has shrunk a curve to less than a hand can draw: nobody would see it again. Curves that were that small
 * before may stay so.
 */
export function isDraggedAway(sketch: Sketch, before: Sketch): boolean {
  const entities = sketchIndex(sketch).entities;
  return sketch.entities.some((entity) => {
    const size = sizeOf(entities, entity);
    return !(size >= MIN_SKETCH_SIZE / 2) && !(size >= sizeOf(sketchIndex(before).entities, entity) / 2);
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

/** How many lines now run the other way. */
export function countReversed(before: Sketch, after: Sketch): number {
  const [earlier, now] = [sketchIndex(before).entities, sketchIndex(after).entities];
  return before.entities.filter((entity) => dot2(wayOf(earlier, entity), wayOf(now, entity)) < 0).length;
}

function wayOf(entities: EntityMap, entity: SketchEntity): Vec2 {
  if (entity.kind !== "line") return [0, 0];
  const [a, b] = [pointOf(entities, entity.a), pointOf(entities, entity.b)];
  return a && b ? sub2(b, a) : [0, 0];
}
