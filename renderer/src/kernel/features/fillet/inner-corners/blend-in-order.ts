import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { onlyEdges } from "../linked-edges.ts";
import { plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const ON_EDGE = 1e-5;

/** Blends some of the edges before the others; null where one of them fails, or is gone or divided by then. */
export function blendInOrder(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
  first: readonly number[],
  blendOthers: (others: SelectedEdges) => NamedShape | string = (others) =>
    plainBlend(feature, featureOrder, context, others),
): NamedShape | null {
  const begun = plainBlend(feature, featureOrder, context, onlyEdges(selected, first));
  const others = typeof begun === "string" ? null : findShorterEdges(context, selected, first, begun);
  const blended = others && blendOthers(others);
  return blended && typeof blended !== "string" ? blended : null;
}

/** All but the first edges on the body that has those blended, where they may be shorter; null where one is gone or divided. */
function findShorterEdges(
  { oc, topologyOf }: KernelContext,
  { body, topology, edges, listed }: SelectedEdges,
  first: readonly number[],
  begun: NamedShape,
): SelectedEdges | null {
  const after = topologyOf(begun.shape);
  const found = new Map<number, number>();
  for (const edge of edges) {
    const raw = topology.edges[edge];
    if (first.includes(edge) || !raw) continue;
    const [piece, another] = after.edgeGeoms.flatMap(({ curve, midpoint }, index) =>
      curve === topology.edgeGeoms[edge]?.curve && pointToShapeDistance(oc, midpoint, raw) < ON_EDGE ? index : [],
    );
    if (piece === undefined || another !== undefined) return null;
    found.set(edge, piece);
  }
  return {
    body: { ...body, ...begun },
    topology: after,
    edges: [...found.values()],
    listed: listed.map((edge) => found.get(edge) ?? -1),
  };
}
