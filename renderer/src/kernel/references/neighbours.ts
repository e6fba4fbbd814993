import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import type { FaceName } from "../naming/face-record.ts";
import { adjacentFaceIndices } from "../topology/adjacent-faces.ts";
import type { TopologyIndex } from "../topology/topology-index.ts";

type Adjacency = Pick<TopologyIndex, "faceEdges" | "edgeFaces">;

// Faces that share a key are numbered by their places, so a hole that moves can make two halves of a plate change
// numbers. What lies beside them stays.

export const neighboursOfFace = (topology: Adjacency, faces: readonly FaceName[], face: number): readonly string[] =>
  keysOf(faces, adjacentFaceIndices(topology, face));

/** The faces beside both faces of the edge, as are those at its ends. */
export function neighboursOfEdge(topology: Adjacency, faces: readonly FaceName[], edge: number): readonly string[] {
  const [first = -1, second = first] = topology.edgeFaces[edge] ?? [];
  const beyond = new Set(adjacentFaceIndices(topology, second));
  return keysOf(
    faces,
    adjacentFaceIndices(topology, first).filter((face) => beyond.has(face)),
  );
}

const keysOf = (faces: readonly FaceName[], indices: readonly number[]): readonly string[] =>
  [...new Set(indices.flatMap((face) => faces[face]?.key ?? []).map(stripDuplicateSuffix))].toSorted();

/** The candidate that shares most neighbours with those recorded; nothing when several do. */
export function likestNeighbours(
  recorded: readonly string[],
  candidates: readonly number[],
  neighboursOf: (index: number) => readonly string[],
): number | undefined {
  const shared = candidates.map((index) => {
    const present = new Set(neighboursOf(index));
    return { index, count: recorded.filter((key) => present.has(key)).length };
  });
  const most = Math.max(...shared.map(({ count }) => count));
  const best = shared.filter(({ count }) => count === most);
  return best.length === 1 ? best[0]?.index : undefined;
}
