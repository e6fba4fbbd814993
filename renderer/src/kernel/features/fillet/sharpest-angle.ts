import { dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { SelectedEdges } from "./select-edges.ts";

/** The widest angle between the outward normals at one of the edges, in radians. Seams, which nothing blends, have none. */
export function sharpestAngle({ oc }: Pick<KernelContext, "oc">, { topology, edges }: SelectedEdges): number {
  const angles = edges.map((edge) => {
    if (topology.edgeFaces[edge]?.length === 1) return 0;
    const point = topology.edgeGeoms[edge]?.midpoint;
    return (point && dihedralAngleAt(oc, topology, edge, point)) ?? Math.PI;
  });
  return Math.max(...angles);
}
