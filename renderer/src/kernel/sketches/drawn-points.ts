import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type SketchEntity } from "#foundation/model/sketch/sketch.ts";

/** Where the points of the curves lie in space; those that only help to construct do not count. */
export function drawnPoints(entities: readonly SketchEntity[], frame: PlaneFrame): readonly Vec3[] {
  const byId = entityMap({ entities });
  const ids = new Set(entities.flatMap((entity) => (entity.construction ? [] : entityPointIds(entity))));
  return [...ids].flatMap((id) => {
    const place = pointOf(byId, id);
    return place ? [planePoint(frame, ...place)] : [];
  });
}
