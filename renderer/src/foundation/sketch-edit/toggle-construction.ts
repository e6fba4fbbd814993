import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import type { Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";

/** The listed curves all become construction geometry; when they all are, they all become drawn geometry again. */
export function toggleConstruction(sketch: Sketch, ids: readonly string[]): Sketch {
  const listed = new Set(ids);
  const isListed = (entity: SketchEntity) => isCurveEntity(entity) && listed.has(entity.id);
  const construction = sketch.entities.some((entity) => isListed(entity) && !entity.construction);
  const entities = sketch.entities.map((entity): SketchEntity => {
    if (!isListed(entity) || Boolean(entity.construction) === construction) return entity;
    const { construction: _construction, ...drawn } = entity;
    return construction ? { ...entity, construction } : drawn;
  });
  return { ...sketch, entities };
}
