import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import type { BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { blendInOrder } from "./blend-in-order.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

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
  const endsOf = (edge: number) => endsOfEdges(context.oc, topology, [edge]);
  const arcEnds = edges.filter((edge) => topology.edgeGeoms[edge]?.curve === "circle").flatMap(endsOf);
  const meetsArc = (edge: number): boolean =>
    endsOf(edge).some((end) => arcEnds.some((other) => vecDistance(end, other) < SAME_POINT));
  for (const first of edges.filter((edge) => topology.edgeGeoms[edge]?.direction && meetsArc(edge))) {
    const blended = blendInOrder(feature, featureOrder, context, selected, [first]);
    if (blended) return blended;
  }
  return null;
}
