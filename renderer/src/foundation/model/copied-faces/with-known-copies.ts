import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import type { EvaluationResult } from "../evaluation/evaluation-result.ts";
import { edgeSignature, findBody, findEdge } from "../evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "../evaluation/result-body.ts";
import { countAsWritten } from "../references/follow-references.ts";
import { stripDuplicateSuffix } from "../references/topology-keys.ts";

import { isReference, type Reference } from "./entries.ts";

/**
 * A fillet or chamfer learns with which copies its edges came when it is first computed. Until then they are in the model
 * just as they were picked, and it gets to know that from there.
 */
export function withKnownCopies(step: FeatureRecord, evaluation: EvaluationResult): FeatureRecord {
  if (!Array.isArray(step["edges"])) return step;
  const recorded: readonly unknown[] = step["edges"];
  const edges = mapChanged(recorded, (edge) => (isReference(edge) ? withCopies(edge, evaluation) : edge));
  if (edges === recorded) return step;
  const present = { ...step, edges };
  countAsWritten(present, step);
  return present;
}

function withCopies(reference: Reference, evaluation: EvaluationResult): Reference {
  const body = findBody(evaluation, reference.bodyId);
  const edge = body && findEdge(body, reference.key, "exact");
  if (!edge || !sameContent(edgeSignature(edge), reference.signature)) return reference;
  const sides = edge.faceIndices.flatMap((index) => body.faces[index] ?? []);
  if (sides.every(({ copies }) => copies === undefined)) return reference;
  const copies = [...new Set(sides.flatMap((face) => face.copies ?? []))].toSorted();
  return { ...reference, signature: { ...reference.signature, neighbours: neighboursOf(body, sides), copies } };
}

/** The keys, without counters, of the faces that lie beside both sides of an edge. */
function neighboursOf({ faces, edges }: ResultBody, sides: readonly ResultFace[]): readonly string[] {
  const beside = sides.map((side) => new Set(side.edgeIndices.flatMap((index) => edges[index]?.faceIndices ?? [])));
  const common = faces.filter((face, index) => !sides.includes(face) && beside.every((each) => each.has(index)));
  return [...new Set(common.map(({ key }) => stripDuplicateSuffix(key)))].toSorted();
}
