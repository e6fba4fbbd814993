/*
 * Finds corners in two passes: first the ends of selected arcs where another selected edge ends
 * too, then those of them where an unselected concave edge also ends. A corner where two selected
 * arcs meet is listed twice.
 */
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;

/** Where an arc meets another of the edges at a corner that points into the solid. */
export function innerCorners(context: KernelContext, { body, topology, edges }: SelectedEdges): readonly Vec3[] {
  const endsAt = (point: Vec3) => (edge: number) => isEndOf(context, topology, edge, point);
  const corners = edges
    .filter((edge) => topology.edgeGeoms[edge]?.curve === "circle")
    .flatMap((arc) =>
      endsOfEdges(context.oc, topology, [arc]).filter((end) =>
        edges.some((other) => other !== arc && endsAt(end)(other)),
      ),
    );
  // The third edge is the one that runs into the solid from the corner, such as the upright one
  // between a spanner's head and handle. Convexity is asked last, just for edges that end there.
  return corners.filter((corner) =>
    topology.edges.some(
      (_, edge) => !edges.includes(edge) && endsAt(corner)(edge) && convexityOfEdge(context, body, edge) === "concave",
    ),
  );
}

export const isEndOf = (
  { oc }: KernelContext,
  topology: SelectedEdges["topology"],
  edge: number,
  point: Vec3,
): boolean => endsOfEdges(oc, topology, [edge]).some((end) => vecDistance(end, point) < SAME_POINT);
