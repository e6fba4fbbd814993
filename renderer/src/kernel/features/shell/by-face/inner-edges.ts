import type { KernelContext } from "../../../model/kernel-context.ts";
import { convexityOfEdge, dihedralAngleAt } from "../../fillet/edge-convexity.ts";
import type { Hollowing } from "../read-shell.ts";

/**
 * The edges that point into the solid, behind which the walls of both faces leave a gap; with the angle, in radians, by
 * which their normals turn away from each other.
 */
export type InnerEdges = ReadonlyMap<number, number>;

export function innerEdgesOf(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
): InnerEdges {
  const topology = context.topologyOf(solid.shape);
  const found = topology.edgeFaces.flatMap((faces, edge): readonly [number, number][] => {
    const middle = topology.edgeGeoms[edge]?.midpoint;
    if (!middle || faces.length !== 2 || faces.some((face) => openFaces.has(face))) return [];
    if (convexityOfEdge(context, solid, edge) !== "concave") return [];
    return [[edge, dihedralAngleAt(context.oc, topology, edge, middle) ?? Math.PI]];
  });
  return new Map(found);
}

/** In radians: behind sharper edges the planes of both walls meet too far off. */
const WIDEST = 2;

/** How far one of the walls has to reach beyond the edge to meet the other; null behind too sharp an edge. */
export const reachBeyond = (angle: number, thickness: number): number | null =>
  angle < WIDEST ? thickness * Math.tan(angle / 2) : null;
