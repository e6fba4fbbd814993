import { isFatalKernelError } from "../../../library/describe-error.ts";
import { pointToShapeDistance } from "../../../library/shape-distance.ts";
import { hasFaces } from "../../../library/shapes.ts";
import type { FeatureOrder } from "../../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../../model/kernel-context.ts";
import type { TopologyIndex } from "../../../topology/topology-index.ts";
import { convexityOfEdge } from "../edge-convexity.ts";
import { namedBoolean } from "../named-boolean.ts";
import { sameEdgeIn } from "../overflow/same-edge.ts";
import { isPlausible, plainBlend, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { withoutHoles, type ClosedBody } from "./without-holes.ts";

/** In millimetres. */
const ON_EDGE = 1e-5;

/**
 * Blends edges that holes or bosses come too near to for the library: first without these, which are then there as if made
 * last. Null where none are in the way, or that is not all that is wrong.
 */
export async function blendAroundHoles(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
): Promise<NamedShape | null> {
  try {
    for await (const closed of withoutHoles(feature, featureOrder, context, selected)) {
      const result = blendClosed(feature, featureOrder, context, selected, closed);
      if (result) return result;
    }
  } catch (error) {
    if (isFatalKernelError(context.oc, error)) throw error;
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
  const { body, topology, edges, listed } = selected;
  const after = context.topologyOf(solid.shape);
  const found = new Map(edges.map((edge) => [edge, edgeWith(context, topology, edge, after)]));
  const findAgain = (edge: number): number => found.get(edge) ?? -1;
  const again = [...new Set(found.values())];
  if (again.includes(-1) || joinsOthers(context, topology, edges, after, again)) return null;
  const blended = plainBlend(feature, featureOrder, context, {
    body: { ...body, ...solid },
    topology: after,
    edges: again,
    listed: listed.map(findAgain),
  });
  if (typeof blended === "string") return null;

  const combined = namedBoolean(context, featureOrder, feature.id);
  const kinds = new Set(edges.map((edge) => convexityOfEdge(context, body, edge)));
  const without = (shape: NamedShape, tools: readonly NamedShape[]): NamedShape =>
    tools.reduce((left, tool) => combined("cut", left, tool), shape);
  let result: NamedShape = body;
  if (kinds.has("convex")) result = combined("cut", body, without(combined("cut", solid, blended), posts()));
  if (kinds.has("concave")) {
    const added = without(combined("cut", blended, solid), drills());
    if (hasFaces(context.oc, added.shape)) result = combined("fuse", result, added);
  }
  return context.isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
}

/** The number of the edge on a body whose holes are closed, where it may be longer; else −1. */
function edgeWith({ oc }: KernelContext, before: TopologyIndex, edge: number, after: TopologyIndex): number {
  const same = sameEdgeIn(before, edge, after);
  const geometry = before.edgeGeoms[edge];
  if (same >= 0 || !geometry) return same;
  return after.edges.findIndex(
    (other, index) =>
      after.edgeGeoms[index]?.curve === geometry.curve && pointToShapeDistance(oc, geometry.midpoint, other) < ON_EDGE,
  );
}

/** Whether closing a hole has joined an edge with another that isn't to be blended. */
function joinsOthers(
  { oc }: KernelContext,
  before: TopologyIndex,
  edges: readonly number[],
  after: TopologyIndex,
  again: readonly number[],
): boolean {
  const longer = again.flatMap((edge) => (sameEdgeIn(after, edge, before) < 0 ? (after.edges[edge] ?? []) : []));
  return longer.some((edge) =>
    before.edgeGeoms.some(
      ({ midpoint }, other) => !edges.includes(other) && pointToShapeDistance(oc, midpoint, edge) < ON_EDGE,
    ),
  );
}
