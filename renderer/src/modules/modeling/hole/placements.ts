import { roundTo } from "#foundation/basics/math/round-to.ts";
import { footOnPlane, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { HolePlacement } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { planeCoordinates, planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import { sketchAsShown } from "#foundation/sketch-solver/sketch-as-shown.ts";

/**
 * Its coordinates depend on the plane alone, so the hole stays when its face grows. Of a point that is only clicked,
 * three decimals are enough.
 */
export function pointPlacement(plane: PlaneFrame, point: Vec3, decimals = 6): HolePlacement {
  const { u, v } = planeCoordinates(plane, point);
  return { kind: "point", u: roundTo(u, decimals), v: roundTo(v, decimals) };
}

/** Where the hole meets the plane of its face; null once its sketch point is gone. */
export function holePlacementPoint(
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
  plane: PlaneFrame,
  placement: HolePlacement,
): Vec3 | null {
  if (placement.kind === "point") return planePoint(plane, placement.u, placement.v);
  const frame = findSketch(evaluation, placement.featureId)?.frame;
  const sketch = sketchFeatureById(features, placement.featureId);
  const entities = sketch ? sketchAsShown(sketch, evaluation).entities : [];
  const entity = entities.find(({ id }) => id === placement.entityId);
  const centre =
    entity?.kind === "circle" || entity?.kind === "arc" ? entities.find(({ id }) => id === entity.center) : entity;
  if (!frame || centre?.kind !== "point") return null;
  return footOnPlane(planePoint(frame, centre.x, centre.y), plane.origin, plane.normal);
}
