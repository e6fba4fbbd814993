/*
 * Collects the faces one step further out than those beside the edges. A neighbour that comes
 * within a small distance of an end of the edges is dropped, since it closes the fillet off there
 * and does not run along it.
 */
import { placesWithin, vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** The neighbours of the faces beside the edges, but for those at the ends of the edges. */
export function facesBeyond(
  { oc, diagonalOf }: Pick<KernelContext, "oc" | "diagonalOf">,
  shape: TopoDS_Shape,
  topology: TopologyIndex,
  edges: readonly number[],
): readonly TopoDS_Face[] {
  const beside = new Set(edges.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  const neighbours = new Set([...beside].flatMap((face) => adjacentFaceIndices(topology, face)));
  const ends = endsOfEdges(oc, topology, edges);
  // The tolerance grows with the body: a diagonal of 1000 gives 0.0001 + 0.001, while one below 1
  // counts as 1.
  const touching = 1e-4 + 1e-6 * Math.max(1, diagonalOf(shape));
  return [...neighbours].flatMap((index) => {
    const face = topology.faces[index];
    if (!face || beside.has(index)) return [];
    return ends.some((end) => placesWithin(oc, vertexAt(oc, end), face, touching)) ? [] : face;
  });
}
