import type { ErrorRefs, EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { stripDuplicateSuffix, stripEdgeSuffix } from "#foundation/model/references/topology-keys.ts";

import type { SceneContent } from "../scene-inputs.ts";

/** The edges that a failure is about, and those around its faces. */
export function errorEdges({ bodies }: EvaluationResult, refs: ErrorRefs | null): SceneContent["errorHighlight"] {
  const body = refs && bodies.find(({ id }) => id === refs.bodyId);
  if (!body) return null;
  // Counters in keys come and go with the neighbours.
  const edgeKeys = new Set(refs.edgeKeys?.map(stripEdgeSuffix));
  const faceKeys = new Set(refs.faceKeys?.map(stripDuplicateSuffix));
  const failed = new Set(body.edges.flatMap(({ key }, index) => (edgeKeys.has(stripEdgeSuffix(key)) ? [index] : [])));
  for (const { key, edgeIndices } of body.faces) {
    if (faceKeys.has(stripDuplicateSuffix(key))) for (const edge of edgeIndices) failed.add(edge);
  }
  const segments = [...failed].flatMap((edge) => body.edges[edge]?.segments ?? []);
  return segments.length === 0 ? null : { segments };
}
