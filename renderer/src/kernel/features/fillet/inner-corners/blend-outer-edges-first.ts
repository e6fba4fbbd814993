import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import type { BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { blendInOrder } from "./blend-in-order.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

/**
 * Blends outer edges before inner ones where they meet, as round the floor of a groove: the library seldom finds a face
 * that fills the corner between them. Null where there is no such corner, or that is not all that is wrong.
 */
export function blendOuterEdgesFirst(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { body, topology, edges } = selected;
  const outer = edges.filter((edge) => convexityOfEdge(context, body, edge) === "convex");
  const inner = edges.filter((edge) => convexityOfEdge(context, body, edge) === "concave");
  const [outerEnds, innerEnds] = [outer, inner].map((some) => endsOfEdges(context.oc, topology, some));
  const meet = outerEnds?.some((end) => innerEnds?.some((other) => vecDistance(end, other) < SAME_POINT));
  return meet ? blendInOrder(feature, featureOrder, context, selected, outer) : null;
}
