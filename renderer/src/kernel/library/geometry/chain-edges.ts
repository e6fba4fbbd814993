import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { FeatureError } from "../kernel-errors.ts";
import type { Oc, TopoDS_Edge } from "../oc.ts";

import { pointOnEdgeAt } from "./edge-geometry.ts";

/** Ends this near count as joined, in millimetres. */
const CHAIN_TOLERANCE = 1e-4;

export const endsMeet = (a: Vec3, b: Vec3): boolean => vecDistance(a, b) <= CHAIN_TOLERANCE;

export const reversedEdge = (oc: Oc, edge: TopoDS_Edge): TopoDS_Edge => oc.TopoDS.Edge(edge.Reversed());

/** Where the edge starts and ends, in its own sense. */
export function edgeEnds(oc: Oc, edge: TopoDS_Edge): { readonly start: Vec3; readonly end: Vec3 } {
  const first = edge.Orientation() === "TopAbs_REVERSED" ? 1 : 0;
  return { start: pointOnEdgeAt(oc, edge, first), end: pointOnEdgeAt(oc, edge, 1 - first) };
}

/**
 * Orders and turns the edges so that each starts where the one before ends. An open chain starts with the first edge
 * that has a free end, a closed one with the first of all.
 */
export function chainEdges(
  oc: Oc,
  edges: readonly TopoDS_Edge[],
  message = "Path edges must form one connected chain",
): readonly TopoDS_Edge[] {
  const links = edges.map((edge) => ({ edge, ...edgeEnds(oc, edge) }));
  const left = new Set(links);
  const touching = (point: Vec3) =>
    [...left].filter(({ start, end }) => endsMeet(start, point) || endsMeet(end, point));
  const ends = links.flatMap(({ start, end }) => [start, end]);
  let point = ends.find((end) => touching(end).length === 1) ?? ends[0];

  const chain: TopoDS_Edge[] = [];
  while (point && left.size > 0) {
    const [next] = touching(point);
    if (!next) throw new FeatureError(message);
    left.delete(next);
    const forward: boolean =
      vecDistance(next.start, point) <= vecDistance(next.end, point) || endsMeet(next.start, next.end);
    chain.push(forward ? next.edge : reversedEdge(oc, next.edge));
    point = forward ? next.end : next.start;
  }
  return chain;
}
