import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import { plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { blendInOrder } from "./blend-in-order.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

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
    const first = linkedWithFirst(context, on);
    if (first.length === on.edges.length) return plainBlend(feature, featureOrder, context, on);
    return blendInOrder(feature, featureOrder, context, on, first, blendRest) ?? "failed";
  };
  const isLinked = linkedWithFirst(context, selected).length === selected.edges.length;
  const blended = isLinked ? "failed" : blendRest(selected);
  return typeof blended === "string" ? null : blended;
}

/** The first edge and all that hang together with it. */
function linkedWithFirst({ oc }: Pick<KernelContext, "oc">, { topology, edges }: SelectedEdges): readonly number[] {
  const endsOf = (edge: number) => endsOfEdges(oc, topology, [edge]);
  const linked = new Set(edges.slice(0, 1));
  for (const edge of linked) {
    const ends = endsOf(edge);
    for (const other of edges) {
      if (endsOf(other).some((end) => ends.some((own) => vecDistance(own, end) < SAME_POINT))) linked.add(other);
    }
  }
  return [...linked];
}
