/*
 * Blends a simplified body in place of the real one and carries the difference over. Each body
 * that withoutHoles offers is blended in the plain way; what the blend took off or added is then
 * worked out by booleans and applied to the original body. The first result that passes the checks
 * is returned.
 */
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { hasFaces } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { EvaluationState, FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { findLongerEdges } from "../find-longer-edges.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { withoutHoles, type ClosedBody } from "./without-holes.ts";

/**
 * Blends edges that holes or bosses come too near to for the library: first without these, which are then there as if made
 * last. Null where none are in the way, or that is not all that is wrong.
 */
export async function blendAroundHoles(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): Promise<NamedShape | null> {
  try {
    // The bodies are made one at a time, so the later, more costly ones are only worked out when
    // the earlier ones gave no result.
    for await (const closed of withoutHoles(feature, featureOrder, context, selected)) {
      const result = blendClosed(feature, featureOrder, context, selected, closed);
      if (result) return result;
    }
  } catch (error) {
    if (endsAttempts(context.oc, error)) throw error;
    // The failure of the plain operation says more.
  }
  return null;
}

function blendClosed(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
  { solid, drills, posts }: ClosedBody,
): NamedShape | null {
  const { body, edges } = selected;
  // With the holes closed, the edges may run on further than in the original, so they have to be
  // found again on the closed body.
  const longer = findLongerEdges(context, selected, solid);
  const blended = longer && plainBlend(feature, featureOrder, context, longer);
  if (!blended || typeof blended === "string") return null;

  const combined = namedBoolean(context, featureOrder, feature.id);
  // A convex edge loses material and a concave one gains it; a selection with both goes through
  // both steps below.
  const kinds = new Set(edges.map((edge) => convexityOfEdge(context, body, edge)));
  const without = (shape: NamedShape, tools: readonly NamedShape[]): NamedShape =>
    tools.reduce((left, tool) => combined("cut", left, tool), shape);
  let result: NamedShape = body;
  // Solid minus blended is what the blend took off. The posts are spared from it, so that the
  // ground under a boss stays.
  if (kinds.has("convex")) result = combined("cut", body, without(combined("cut", solid, blended), posts()));
  if (kinds.has("concave")) {
    // Blended minus solid is what the blend filled in. The drills cut it first, so that the holes
    // go on through the new material.
    const added = without(combined("cut", blended, solid), drills());
    // The drills may leave nothing of the filling, and then there is nothing to fuse.
    if (hasFaces(context.oc, added.shape)) result = combined("fuse", result, added);
  }
  return context.isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
}
