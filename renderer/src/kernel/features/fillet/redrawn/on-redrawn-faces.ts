import type { TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { joinFaces } from "../refine/join-faces.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const JOINT = 1e-6;

/**
 * The same edges on the body that its faces make once they are drawn anew, one for each; `edgeGeoms` says what became of
 * its edges. Null where a face or an edge is lost.
 */
export function onRedrawnFaces(
  context: KernelContext,
  { body, topology, edges, listed }: SelectedEdges,
  faces: readonly TopoDS_Face[],
  edgeGeoms: TopologyIndex["edgeGeoms"] = topology.edgeGeoms,
): SelectedEdges | null {
  const { shape, origins } = joinFaces(context, body.shape, topology, faces, JOINT);
  const after = context.topologyOf(shape);
  const found = new Map(edges.map((edge) => [edge, sameEdgeIn({ ...topology, edgeGeoms }, edge, after)]));
  const names = origins.flatMap((origin) => body.faces[origin] ?? []);
  if (names.length !== after.faces.length || [...found.values()].includes(-1)) return null;
  return {
    body: { ...body, shape, faces: names },
    topology: after,
    edges: [...found.values()].toSorted((a, b) => a - b),
    listed: listed.map((edge) => found.get(edge) ?? -1),
  };
}
