/*
 * Turns the selected items about one axis, in place or, for whole items, also as copies. The angle
 * and the selection are checked before anything changes; then the axis is resolved and the angle
 * becomes a list of placement steps. Whole items move first, then faces and edges through the
 * direct-edit provider, then single sketch regions, which take the axis and angle themselves, and
 * last the images, for which only a placement is recorded.
 */
import {
  composePlacements,
  NO_PLACEMENT,
  placementProduct,
  turnSteps,
  type PlacementStep,
} from "#foundation/geometry/placement.ts";
import type { RotateAxisFeature } from "#foundation/model/feature-kinds/modeling/rotate-axis.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireDirectEditProvider } from "#kernel/operations/direct-edit-provider.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { resolveAxis } from "#kernel/references/resolve-axis-and-plane.ts";

import { moveItems } from "./placement/move-items.ts";
import { turnSketchRegions } from "./placement/turn-sketch-regions.ts";

export async function evaluateRotateAxis(
  feature: RotateAxisFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { id, angle, copy, bodyIds, sketchIds = [], datumIds = [], imageIds = [] } = feature;
  const { faces = [], edges = [], sketchRegions = [] } = feature;
  // Written as a negation so that NaN, which fails every comparison, is refused as well.
  if (!(Math.abs(angle) <= 360)) throw new FeatureError("Rotation angle must be between -360° and 360°");
  const hasParts = [faces, edges, sketchRegions].some((list) => list.length > 0);
  if (!hasParts && [bodyIds, sketchIds, datumIds, imageIds].every((list) => list.length === 0)) {
    throw new FeatureError("Select the bodies, faces, edges, sketches, planes or images to rotate");
  }
  if (hasParts && copy) {
    throw new FeatureError("Faces, edges and single profiles turn in place; Copy turns copies of whole items");
  }
  const axis = resolveAxis(context, state, feature.axis);
  const steps = turnSteps(axis.point, axis.dir, angle);
  moveItems(context, state, feature, steps);
  // The provider is asked for only when there is a motion and a face or edge to apply it to, so
  // other rotations do without it.
  if (steps.length > 0 && faces.length + edges.length > 0) await turnFacesAndEdges(context, state, feature, steps);
  for (const regions of sketchRegions) turnSketchRegions(context, state, regions, axis, angle);
  for (const imageId of imageIds) turnImage(state, id, imageId, steps);
}

/* oxlint-disable no-await-in-loop -- each motion builds on the one before */
async function turnFacesAndEdges(
  context: KernelContext,
  state: EvaluationState,
  { id, faces = [], edges = [] }: RotateAxisFeature,
  steps: readonly PlacementStep[],
): Promise<void> {
  const provider = requireDirectEditProvider(context);
  // Faces of one body go in a single call, so that they move together: faces on A, B and A make
  // one call with two faces for A and one with a single face for B.
  for (const bodyId of new Set(faces.map((face) => face.bodyId))) {
    const group = faces.filter((face) => face.bodyId === bodyId);
    await provider.moveFaces(context, state, requireBody(state, bodyId), group, steps, id);
  }
  for (const edge of edges) await provider.moveEdge(context, state, requireBody(state, edge.bodyId), edge, steps, id);
}
/* oxlint-enable no-await-in-loop */

/** The window draws images; the kernel only keeps track of how they were moved. */
function turnImage(
  { featureOrder, placements }: EvaluationState,
  featureId: string,
  imageId: string,
  steps: readonly PlacementStep[],
): void {
  // An image has to come before this step. One that isn't in the order counts as infinitely late
  // and is refused, even if the step itself isn't there either.
  if ((featureOrder.get(imageId) ?? Infinity) >= (featureOrder.get(featureId) ?? Infinity)) {
    throw new FeatureError(`Missing reference: image "${imageId}"`);
  }
  // The new turn is combined with whatever earlier steps did to the image, so the stored placement
  // holds the whole motion so far.
  placements.set(imageId, placementProduct(composePlacements(steps), placements.get(imageId) ?? NO_PLACEMENT));
}
