import type { Oc } from "#kernel/library/oc.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** Rounding leaves something of a body that was cut away. */
const MIN_SOLID_VOLUME = 1e-9;

export const holdsVolume = (volume: number): boolean => volume > MIN_SOLID_VOLUME;

/** Whether more than two sides meet at an edge, as where a round wall touches another face in its seam. */
export const touchesItself = ({ edgeFaces, seams }: Pick<TopologyIndex, "edgeFaces" | "seams">): boolean =>
  edgeFaces.some((faces, edge) => faces.length > (seams.has(edge) ? 1 : 2));

/** Whether every edge has a face on both sides, be it the same one at a seam, and no more than that. */
export function isClosed(oc: Oc, topology: TopologyIndex): boolean {
  const { edges, edgeFaces, faces } = topology;
  if (touchesItself(topology)) return false;
  return edges.every((edge, index) => {
    const neighbours = edgeFaces[index] ?? [];
    if (neighbours.length === 2 || oc.BRep_Tool.Degenerated(edge)) return true;
    const [only] = neighbours;
    const face = neighbours.length === 1 && only !== undefined ? faces[only] : undefined;
    return face !== undefined && oc.BRep_Tool.IsClosed(edge, face);
  });
}
