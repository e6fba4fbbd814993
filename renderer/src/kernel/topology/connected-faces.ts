import type { TopologyIndex } from "./topology-index.ts";

/** Parts the faces into those that hang together by their edges. */
export function connectedFaces(
  faces: Iterable<number>,
  { faceEdges, edgeFaces }: Pick<TopologyIndex, "faceEdges" | "edgeFaces">,
): readonly (readonly number[])[] {
  const rest = new Set(faces);
  const groups: number[][] = [];
  for (const first of rest) {
    const group = [first];
    rest.delete(first);
    // The group grows while it is walked through.
    for (const face of group) {
      for (const neighbour of (faceEdges[face] ?? []).flatMap((edge) => edgeFaces[edge] ?? [])) {
        if (rest.delete(neighbour)) group.push(neighbour);
      }
    }
    groups.push(group);
  }
  return groups;
}
