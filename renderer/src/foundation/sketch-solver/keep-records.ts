import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/**
 * The solved sketch with the records of the one before, where solving left them alone: what is remembered for a record,
 * such as its curve, stays valid. A worker's answer holds only copies.
 */
export function keepRecords(before: Sketch, solved: Sketch): Sketch {
  const entities = mapChanged(before.entities, (old, index) => {
    const entity = solved.entities[index] ?? old;
    if (entity.kind === "point" && old.kind === "point") return entity.x === old.x && entity.y === old.y ? old : entity;
    return entity.kind === "circle" && old.kind === "circle" && entity.radius !== old.radius ? entity : old;
  });
  const dimensions = mapChanged(before.dimensions, (old, index) => {
    const dimension = solved.dimensions[index] ?? old;
    return dimension.value === old.value ? old : dimension;
  });
  if (entities === before.entities && dimensions === before.dimensions) return before;
  return { ...before, entities, dimensions };
}
