import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

type Adjacency = Pick<TopologyIndex, "faceEdges" | "edgeFaces">;
type Keys = ReadonlySet<string>;

// Faces that share a key are numbered by their places, so a hole that moves can make two halves of a plate change
// numbers. What lies beside them stays.

/** By the faces of a body, and then by number: a fillet at the feet of all pegs of a board asks for all of them anew. */
const known = { face: new WeakMap<object, Map<number, Keys>>(), edge: new WeakMap<object, Map<number, Keys>>() };

export const neighboursOfFace = (topology: Adjacency, faces: readonly FaceName[], face: number): Keys =>
  remember("face", faces, face, () => adjacentFaceIndices(topology, face));

/** The faces beside both faces of the edge, as are those at its ends. */
export const neighboursOfEdge = (topology: Adjacency, faces: readonly FaceName[], edge: number): Keys =>
  remember("edge", faces, edge, () => {
    const [first = -1, second = first] = topology.edgeFaces[edge] ?? [];
    const beyond = new Set(adjacentFaceIndices(topology, second));
    return adjacentFaceIndices(topology, first).filter((face) => beyond.has(face));
  });

function remember(
  kind: keyof typeof known,
  faces: readonly FaceName[],
  index: number,
  find: () => readonly number[],
): Keys {
  const ofBody = known[kind].get(faces) ?? new Map<number, Keys>();
  known[kind].set(faces, ofBody);
  let keys = ofBody.get(index);
  if (!keys) {
    keys = new Set(find().flatMap((face) => stripDuplicateSuffix(faces[face]?.key ?? "") || []));
    ofBody.set(index, keys);
  }
  return keys;
}

/** The candidate that shares most neighbours with those recorded; nothing when several do. */
export function likestNeighbours(...search: Parameters<typeof allLikest>): number | undefined {
  const [likest, another] = allLikest(...search);
  return another === undefined ? likest : undefined;
}

export function allLikest(
  recorded: Iterable<string>,
  candidates: readonly number[],
  neighboursOf: (index: number) => Keys,
): readonly number[] {
  const wanted = [...recorded];
  const shared = candidates.map((index) => {
    const present = neighboursOf(index);
    return wanted.filter((key) => present.has(key)).length;
  });
  const most = Math.max(...shared);
  return candidates.filter((_, place) => shared[place] === most);
}
