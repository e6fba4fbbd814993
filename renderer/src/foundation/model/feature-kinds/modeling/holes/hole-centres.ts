import { entityPointIds } from "../../../sketch/entities.ts";
import type { SketchFeature } from "../../../sketch/sketch.ts";
import type { HolePlacement } from "../hole.ts";

/** The circles of a sketch, then the points that stand alone. */
export function sketchHoleCentres({ id: featureId, entities }: SketchFeature): readonly HolePlacement[] {
  const onCurves = new Set(entities.flatMap(entityPointIds));
  const drawn = entities.filter(({ construction }) => !construction);
  return [
    ...drawn.filter(({ kind }) => kind === "circle"),
    ...drawn.filter(({ kind, id }) => kind === "point" && !onCurves.has(id)),
  ].map(({ id }) => ({ kind: "sketchPoint", featureId, entityId: id }));
}
