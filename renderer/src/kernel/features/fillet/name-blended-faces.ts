/*
 * Carries the places of edges in the step's list over to the faces that replace them, so that a
 * name outlasts a change of edge numbers. Faces go through nameResult, which gets the history
 * along with a fallback key. An ordinary blend also hands over its edges as generators, and its
 * fallback compares neighbours. A fillet that overflowed asks its own roundOf which edge a face
 * belongs to.
 */
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { FallbackKey, KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import type { OverflowedFillet } from "./overflow/fillet-with-overflow.ts";
import type { SelectedEdges } from "./select-edges.ts";

/** Names the rounded or bevelled faces after the places of their edges in the step's list. */
export function nameBlendedFaces(
  { nameResult }: Pick<KernelContext, "nameResult">,
  featureOrder: FeatureOrder,
  { shape, history }: OperationResult,
  selected: SelectedEdges,
  featureId: string,
  word: "round" | "chamfer",
): NamedShape {
  const { body, topology, listed } = selected;
  const roleOf = (position: number) => `${featureId}:${word}:${position}`;
  // An edge of -1, which onlyEdges leaves for one that is not taken, finds no raw edge and is
  // skipped, but still counts: listed [7, -1, 9] gives the roles 0 and 2.
  const generators = listed.flatMap((edge, position) => {
    const raw = topology.edges[edge];
    return raw ? { raw, role: roleOf(position) } : [];
  });
  const fallback = keyByNeighbours(selected, roleOf, `${featureId}:new`);
  return { shape, faces: nameResult(shape, history, [body], featureOrder, fallback, generators) };
}

/** Names the faces of a fillet that found room in another way, of which a history tells only sometimes. */
export function nameOverflowedFaces(
  { nameResult }: Pick<KernelContext, "nameResult">,
  featureOrder: FeatureOrder,
  { shape, roundOf, history }: OverflowedFillet,
  { body, listed, edges }: SelectedEdges,
  featureId: string,
): NamedShape {
  const fallback: FallbackKey = (face, _names, topology) => {
    const raw = topology.faces[face];
    // roundOf counts in edges, not in listed, so the way back leads over the edge itself: with
    // edges [9] and listed [-1, 9], 0 becomes position 1.
    const edge = raw && edges[roundOf(raw)];
    return edge === undefined ? `${featureId}:new` : `${featureId}:round:${listed.indexOf(edge)}`;
  };
  const faces = nameResult(shape, history ?? null, [body], featureOrder, fallback);
  // The history is used up here, so it must not be freed before the naming, nor read by the caller
  // afterwards.
  history?.free();
  return { shape, faces };
}

/** Of a face that the operation doesn't explain, its neighbours may tell between which faces it was put. */
function keyByNeighbours(
  { body, topology: before, listed }: SelectedEdges,
  roleOf: (position: number) => string,
  otherwise: string,
): FallbackKey {
  const sides = listed.map((edge) =>
    (before.edgeFaces[edge] ?? []).map((face) => stripDuplicateSuffix(body.faces[face]?.key ?? "")),
  );
  return (face, names, topology) => {
    const neighbours = adjacentFaceIndices(topology, face).flatMap((neighbour) => names[neighbour] ?? []);
    // The check for two keys matters, because every() holds for an empty list: a listed edge of -1
    // would otherwise claim whichever face comes first. Among several fitting edges the earliest
    // in the list wins.
    const position = sides.findIndex(
      (keys) => keys.length === 2 && keys.every((key) => neighbours.some((name) => isCalled(name, key))),
    );
    return position < 0 ? otherwise : roleOf(position);
  };
}

const isCalled = ({ key, aliases }: FaceName, wanted: string): boolean => key === wanted || aliases.includes(wanted);
