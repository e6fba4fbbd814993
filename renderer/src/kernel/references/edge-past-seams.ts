import { edgeKeyReadings } from "#foundation/model/references/topology-keys.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { connectedFaces } from "#kernel/topology/connected-faces.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { flushFaces } from "./face-in-plane.ts";
import { facesMeantBy } from "./faces-by-key.ts";

type Adjacency = Pick<TopologyIndex, "faceEdges" | "edgeFaces">;

/** Whether the edge only divides one plane or cylinder, as where a second line makes a side longer. */
export function isFlushSeam({ edgeFaces }: Adjacency, faces: readonly FaceRecord[], edge: number): boolean {
  const [first, second] = (edgeFaces[edge] ?? []).map((face) => faces[face]);
  return first !== undefined && second !== undefined && sameFaceIdentity(first.id, second.id);
}

/** The only edge where the two faces of the key meet when each goes on over such seams. */
export function edgePastSeams(topology: Adjacency, faces: readonly FaceRecord[], key: string): number | undefined {
  const allOf = (name: string): readonly number[] =>
    facesMeantBy(faces, name).flatMap(
      (face) => connectedFaces(flushFaces(faces, face), topology).find((group) => group.includes(face)) ?? [],
    );
  for (const [first, second] of edgeKeyReadings(key)) {
    const beyond = new Set(allOf(second).flatMap((face) => topology.faceEdges[face] ?? []));
    const edges = new Set(allOf(first).flatMap((face) => topology.faceEdges[face] ?? []));
    const [edge, another] = [...edges].filter((index) => beyond.has(index) && !isFlushSeam(topology, faces, index));
    if (edge !== undefined && another === undefined) return edge;
  }
  return undefined;
}
