import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

/**
 * Whether a countersink comes out of a round edge, or runs into another countersink: for the walls behind such edges the
 * library may search for a minute.
 */
export function hasRaggedCone(context: KernelContext, solid: NamedShape): boolean {
  const { edgeFaces, edgeGeoms } = context.topologyOf(solid.shape);
  return edgeFaces.some(
    (faces, edge) =>
      faces.length === 2 &&
      faces.some((face) => solid.faces[face]?.surface === "cone") &&
      faces.every((face) => !solid.faces[face]?.normal) &&
      !["line", "circle"].includes(edgeGeoms[edge]?.curve ?? "line") &&
      convexityOfEdge(context, solid, edge) === "convex",
  );
}
