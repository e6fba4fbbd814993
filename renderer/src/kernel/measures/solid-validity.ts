import type { Oc } from "#kernel/library/oc.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** Rounding leaves something of a body that was cut away. */
const MIN_SOLID_VOLUME = 1e-9;

export const holdsVolume = (volume: number): boolean => volume > MIN_SOLID_VOLUME;

/** Whether every edge has a face on both sides, be it the same one at a seam, and no more than that. */
export function isClosed(oc: Oc, { edges, edgeFaces, faces, seams }: TopologyIndex): boolean {
  return edges.every((edge, index) => {
    const neighbours = edgeFaces[index] ?? [];
    // Where a round wall meets another face in its seam, that is an edge of three or four sides.
    if ((neighbours.length === 2 && !seams.has(index)) || oc.BRep_Tool.Degenerated(edge)) return true;
    const [only] = neighbours;
    const face = neighbours.length === 1 && only !== undefined ? faces[only] : undefined;
    return face !== undefined && oc.BRep_Tool.IsClosed(edge, face);
  });
}
