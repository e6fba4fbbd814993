import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import type { BodyEdit } from "../body-edit.ts";

import { sidesOfEdge } from "./sides-of-edge.ts";

/**
 * Whether fillets on these edges would go on along others that were sharp: the library rounds all edges that pass
 * smoothly into one another.
 */
export function runsOn(edit: BodyEdit, edges: readonly TopoDS_Edge[], sharpEdges: ReadonlySet<string>): boolean {
  const { context, body, topology } = edit;
  const wanted = new Set(edges.map(topology.edgeIndexOf));
  const rounded = tangentChains(context.oc, body.shape, edges).chains.flat().map(topology.edgeIndexOf);
  return rounded.some((edge) => !wanted.has(edge) && sharpEdges.has(sidesOfEdge(edit, edge)));
}
