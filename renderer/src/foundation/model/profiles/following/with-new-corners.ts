import { entityEndpoints, isCurveEntity } from "../../sketch/entities.ts";
import { sharedEnds } from "../../sketch/shared-ends.ts";
import { entityMap, type SketchFeature } from "../../sketch/sketch.ts";

type Ids = readonly string[];

/**
 * The curves of an edited sketch that a step runs along: where two of them met, the new one that parts them, such as the
 * arc of a rounded corner, belongs to them.
 */
export function withNewCorners(curves: Ids, previous: SketchFeature, edited: SketchFeature): Ids {
  const former = entityMap(previous);
  const present = entityMap(edited);
  const areParted = (one: string, other: string): boolean =>
    one !== other &&
    sharedEnds(former.get(one), former.get(other)).length > sharedEnds(present.get(one), present.get(other)).length;
  const corners = edited.entities.filter((entity) => {
    if (former.has(entity.id) || !isCurveEntity(entity) || entity.construction) return false;
    const [before = [], after = []] = (entityEndpoints(entity) ?? []).map((end) =>
      curves.filter((id) => entityEndpoints(present.get(id))?.includes(end)),
    );
    return before.some((one) => after.some((other) => areParted(one, other)));
  });
  return corners.length > 0 ? [...curves, ...corners.map(({ id }) => id)] : curves;
}
