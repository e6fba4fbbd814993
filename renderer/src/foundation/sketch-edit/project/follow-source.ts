import type { Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { RecordList } from "../record-list.ts";

import { projectedEntityIds } from "./projected-geometry.ts";

/**
 * Moves projected geometry to where an evaluation found its source. Answers the very same sketch when all is in place.
 * What is no longer projected stays, although an evaluation may still know of it.
 */
export function followProjectedSources(sketch: Sketch, projectedEntities: readonly SketchEntity[]): Sketch {
  const found = new Map(projectedEntities.map((entity) => [entity.id, entity]));
  const followers = projectedEntityIds(sketch);
  const entities = new RecordList(sketch.entities);
  entities.revise((entity) => {
    const source = followers.has(entity.id) ? found.get(entity.id) : undefined;
    if (entity.kind === "point" && source?.kind === "point") {
      const { x, y } = source;
      return x === entity.x && y === entity.y ? entity : { ...entity, x, y };
    }
    if (entity.kind !== "circle" || source?.kind !== "circle" || source.radius === entity.radius) return entity;
    return { ...entity, radius: source.radius };
  });
  return entities.items === sketch.entities ? sketch : { ...sketch, entities: entities.items };
}
