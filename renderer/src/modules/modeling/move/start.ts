/*
 * Makes the move tool in its initial state, either for bodies or for a sketch profile. Both start
 * from atRest, with no shift, no turn and no copy, and differ in where the pivot and the axes come
 * from. Null means that there was nothing to take hold of.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { bodiesBounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import { profileSamplePoint } from "#foundation/sketch-edit/move-geometry/profile-sample-point.ts";
import { sketchAsShown } from "#foundation/sketch-solver/sketch-as-shown.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";
import { lastPickPoint } from "#store/tools/pick-point.ts";

import type { MoveTool } from "./state.ts";

const atRest = (bodyId: string, pivot: Vec3): MoveTool => ({
  kind: "move",
  phase: "collectingReferences",
  bodyId,
  pivot,
  delta: { dx: 0, dy: 0, dz: 0 },
  rotation: { rx: 0, ry: 0, rz: 0 },
  copy: false,
});

/** Where the grid pulls the gizmo to, the shift would otherwise get all the digits of the place that was clicked. */
const toMicrometre = ([x, y, z]: Vec3): Vec3 => [roundTo(x, 3), roundTo(y, 3), roundTo(z, 3)];

/** The gizmo stands where one of the bodies was clicked, or else in their middle. */
export function startMove(ids: readonly string[], evaluation: EvaluationResult): MoveTool | null {
  // The set drops repeated ids and keeps their order: "a", "a", "b" gives bodyId "a" and bodyIds
  // with just "b". An empty list leaves bodyId undefined.
  const [bodyId, ...bodyIds] = new Set(ids);
  if (bodyId === undefined) return null;
  // The first id in the given order that has a picked point decides.
  const clicked = ids.map((id) => lastPickPoint(id, evaluation)).find((point) => point !== null);
  const bounds = bodiesBounds(evaluation, ids);
  const middle = bounds ? vecMidpoint(bounds.min, bounds.max) : ([0, 0, 0] as const);
  // Only a clicked point is rounded, 12.34567 to 12.346; the middle of the bounds is used as
  // computed.
  const tool = atRest(bodyId, clicked ? toMicrometre(clicked) : middle);
  return bodyIds.length > 0 ? { ...tool, bodyIds } : tool;
}

/**
 * Both the frame and the sample point come from the evaluated state, so the gizmo stands where the
 * profile is displayed and not where the stored sketch would put it. The axes have to be set here,
 * because withAxes leaves the tool of a sketch unchanged.
 */
export function startSketchMove(
  { featureId, regionKey }: SelectionItemOf<"sketchProfile">,
  { features, evaluation }: Pick<DraftSource, "features" | "evaluation">,
): MoveTool | null {
  const sketch = sketchFeatureById(features, featureId);
  const frame = findSketch(evaluation, featureId)?.frame;
  const sample = sketch && profileSamplePoint(sketchAsShown(sketch, evaluation), regionKey);
  // The sketch may be gone, not evaluated, or without a sample point for this region.
  if (!frame || !sample) return null;
  return {
    ...atRest("", planePoint(frame, ...sample)),
    axes: [frame.u, frame.v, frame.normal],
    sketch: { featureId, frame, ...(regionKey !== undefined && { regionKey }) },
  };
}
