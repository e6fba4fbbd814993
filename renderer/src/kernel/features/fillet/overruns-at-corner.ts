import type { TopoDS_Shape } from "../../library/oc.ts";

import { rawEdges } from "./blend-options.ts";
import { sidesOfEdge, type FilletedBody } from "./overflow/edge-sides.ts";
import { tangentChains } from "./tangent-chains.ts";

/**
 * Whether the fillet follows the border of a flat face round a corner that is sharper than itself, and is wider than
 * that face. The library can't build it, and may crash over it.
 */
export function overrunsAtCorner(body: FilletedBody, shape: TopoDS_Shape, edges: readonly number[]): boolean {
  const { oc, topology, radius } = body;
  const { edgeGeoms, edgeFaces, edgeIndexOf } = topology;
  return tangentChains(oc, shape, rawEdges(topology, edges)).chains.some((chain) => {
    const indices = chain.map(edgeIndexOf);
    const corners = indices.filter((edge) => (edgeGeoms[edge]?.radius ?? Infinity) < radius);
    const besideCorners = new Set(corners.flatMap((edge) => edgeFaces[edge] ?? []));
    return (
      corners.length > 0 &&
      indices.some((edge) =>
        sidesOfEdge(body, edge).some(({ face, isOverrun }) => isOverrun && besideCorners.has(face)),
      )
    );
  });
}
