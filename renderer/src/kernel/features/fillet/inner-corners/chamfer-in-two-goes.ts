import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { blendOnce, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { blendInOrder } from "./blend-in-order.ts";
import { innerCorners, isEndOf } from "./inner-corners.ts";

/**
 * Bevels a straight edge before the others, where it meets an arc: the library can't always go round the inner corner
 * between them, as where the handle of a spanner joins its head. Null where there is none, or that is not all that is
 * wrong. Fillets would go on down the upright edge at the other end of the first one.
 */
export function chamferInTwoGoes(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  if (feature.kind === "fillet") return null;
  const { topology, edges } = selected;
  const corners = innerCorners(context, selected);
  const isBesideCorner = (edge: number) => corners.some((corner) => isEndOf(context, topology, edge, corner));
  // There may be dozens of such edges, so each is tried only as the library does it at the first go.
  const blendOthers = (others: SelectedEdges) => blendOnce(feature, featureOrder, context, others);
  for (const first of edges.filter((edge) => topology.edgeGeoms[edge]?.direction && isBesideCorner(edge))) {
    const blended = blendInOrder(feature, featureOrder, context, selected, [first], blendOthers);
    if (blended) return blended;
  }
  return null;
}
