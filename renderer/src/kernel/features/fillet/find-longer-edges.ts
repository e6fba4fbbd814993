import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import type { SelectedEdges } from "./select-edges.ts";

/** In millimetres. */
const ON_EDGE = 1e-5;

/** The same edges on a body without holes or bosses, where they may be longer; null where one is gone or has grown together with another. */
export function findLongerEdges(
  context: KernelContext,
  { body, topology, edges, listed }: SelectedEdges,
  solid: NamedShape,
): SelectedEdges | null {
  const after = context.topologyOf(solid.shape);
  const found = new Map(edges.map((edge) => [edge, edgeWith(context, topology, edge, after)]));
  const again = [...new Set(found.values())];
  if (again.includes(-1) || joinsOthers(context, topology, edges, after, again)) return null;
  return {
    body: { ...body, ...solid },
    topology: after,
    edges: again,
    listed: listed.map((edge) => found.get(edge) ?? -1),
  };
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
