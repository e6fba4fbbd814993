import type { TopologyIndex } from "./topology-index.ts";

/** The numbers of the faces that share an edge with the face, in the order of its edges. */
export function adjacentFaceIndices(
  { faceEdges, edgeFaces }: Pick<TopologyIndex, "faceEdges" | "edgeFaces">,
  face: number,
): readonly number[] {
  const neighbours = new Set((faceEdges[face] ?? []).flatMap((edge) => edgeFaces[edge] ?? []));
  neighbours.delete(face);
  return [...neighbours];
}

/** The other face of an edge, or −1. */
export const faceBeyond = ({ edgeFaces }: Pick<TopologyIndex, "edgeFaces">, edge: number, face: number): number =>
  edgeFaces[edge]?.find((neighbour) => neighbour !== face) ?? -1;
