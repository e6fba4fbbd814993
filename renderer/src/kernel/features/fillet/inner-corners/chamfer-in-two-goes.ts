import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import { plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;
const ON_EDGE = 1e-5;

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
    const only = { ...selected, edges: [first], listed: selected.listed.map((edge) => (edge === first ? edge : -1)) };
    const begun = plainBlend(feature, featureOrder, context, only);
    const others = typeof begun === "string" ? null : findShorterEdges(context, selected, first, begun);
    const blended = others && plainBlend(feature, featureOrder, context, others);
    if (blended && typeof blended !== "string") return blended;
  }
  return null;
}

/** All but the first edge on the body that has it bevelled, where they may be shorter; null where one is gone or divided. */
function findShorterEdges(
  { oc, topologyOf }: KernelContext,
  { body, topology, edges, listed }: SelectedEdges,
  first: number,
  begun: NamedShape,
): SelectedEdges | null {
  const after = topologyOf(begun.shape);
  const found = new Map<number, number>();
  for (const edge of edges) {
    const raw = topology.edges[edge];
    if (edge === first || !raw) continue;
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
