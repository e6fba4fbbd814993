/*
 * Finds the neighbours of a named face for the `adjacentTo` filter, by following the indices that
 * faces and edges of a body hold of each other. The sets contain the body's own objects, so
 * members are tested by identity, against the same evaluation.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

import { ApiError } from "../errors/api-error.ts";

import type { QueryFilters } from "./query-spec.ts";

type FaceName = NonNullable<QueryFilters["adjacentTo"]>;

/** The faces that share an edge with it. */
export function facesAround(name: FaceName, evaluation: EvaluationResult): ReadonlySet<ResultFace> {
  const hint = "adjacentTo takes a face reference {bodyId, key} (faces.list or select.query).";
  const { body, face } = requireFace(name, evaluation, hint);
  // Indices that lead nowhere are dropped.
  const indices = face.edgeIndices.flatMap((index) => body.edges[index]?.faceIndices ?? []);
  // An edge lists this face too, so it is taken out; the set merges faces met over several edges.
  return new Set(indices.flatMap((index) => body.faces[index] ?? []).filter((other) => other !== face));
}

export function edgesAround(name: FaceName, evaluation: EvaluationResult): ReadonlySet<ResultEdge> {
  const hint = "adjacentTo takes a face reference {bodyId, key}: the edges that bound it.";
  const { body, face } = requireFace(name, evaluation, hint);
  return new Set(face.edgeIndices.flatMap((index) => body.edges[index] ?? []));
}

function requireFace({ bodyId, key }: FaceName, { bodies }: EvaluationResult, hint: string) {
  const body = bodies.find(({ id }) => id === bodyId);
  // Earlier keys count as well.
  const face = body?.faces.find((candidate) => candidate.key === key || candidate.aliases.includes(key));
  if (body && face) return { body, face };
  throw new ApiError("referenceNotFound", `No face "${key}" on ${bodyId}`, { hint });
}
