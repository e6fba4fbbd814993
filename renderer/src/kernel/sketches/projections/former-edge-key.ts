import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

const SAME_POINT = 1e-6;

/**
 * What an edge around a face was called before a bevel or a rounding ran along it: this now lies between the face and
 * the wall that they had met at. Nothing where several walls are beyond.
 */
export function formerEdgeKey(
  oc: Oc,
  { edges, edgeFaces, faceEdges }: TopologyIndex,
  faces: BodyRecord["faces"],
  around: ReadonlySet<number>,
  index: number,
): string | undefined {
  const own = edgeFaces[index]?.find((face) => around.has(face));
  const strip = edgeFaces[index]?.find((face) => !around.has(face));
  if (own === undefined || strip === undefined) return undefined;
  const endsOf = (edge: number) => (edges[edge] ? curveEnds(oc, edges[edge]) : []);
  const ends = endsOf(index);
  const isBeyond = (edge: number): boolean =>
    edge !== index && endsOf(edge).every((end) => ends.every((other) => vecDistance(end, other) > SAME_POINT));
  const walls = new Set(
    (faceEdges[strip] ?? [])
      .filter(isBeyond)
      .flatMap((edge) => edgeFaces[edge]?.filter((face) => face !== strip) ?? []),
  );
  const [wall, other] = walls;
  if (wall === undefined || other !== undefined) return undefined;
  return [own, wall]
    .map((face) => faces[face]?.key ?? "")
    .toSorted(compareText)
    .join("|");
}
