import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

/** The points to shift in order to shift an entity: a point's own, a curve's defining ones. */
export const movablePointIds = (entity: SketchEntity | undefined): readonly string[] =>
  entity?.kind === "point" ? [entity.id] : entityPointIds(entity);
