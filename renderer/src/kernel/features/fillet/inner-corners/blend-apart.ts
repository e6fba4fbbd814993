import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { linkedEdges } from "../linked-edges.ts";
import { plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { blendInOrder } from "./blend-in-order.ts";

/**
 * Blends edges that don't meet one after the other: beside each other, the library may fail at edges that it can blend
 * alone. Null where all of them hang together, or one fails.
 */
export function blendApart(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const blendRest = (on: SelectedEdges): NamedShape | string => {
    const [first = []] = linkedEdges(context, on);
    if (first.length === on.edges.length) return plainBlend(feature, featureOrder, context, on);
    return blendInOrder(feature, featureOrder, context, on, first, blendRest) ?? "failed";
  };
  const isLinked = linkedEdges(context, selected).length === 1;
  const blended = isLinked ? "failed" : blendRest(selected);
  return typeof blended === "string" ? null : blended;
}
