/*
 * Gathers into one object what sources read in order to place bodies. The lists of bodies by
 * folder are built from the bodies outwards, and the parameters are evaluated to plain numbers.
 * Datums and moved references that an evaluation lacks become empty.
 */
import type { AssemblyDocument } from "../assembly/assembly-document.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import type { EvaluationResult } from "../evaluation/evaluation-result.ts";
import type { ResultBody } from "../evaluation/result-body.ts";
import { bodyItemKey } from "../items/item-keys.ts";
import { foldersAround, itemsMetaOf, type ItemsMeta } from "../items/items-meta.ts";
import { evaluateParameters } from "../parameters/evaluate.ts";
import type { Parameter } from "../parameters/parameter.ts";

import type { BodyTransformContext } from "./body-transforms.ts";

/**
 * The evaluation's own bodies are left out, as the bodies are passed separately.
 */
interface PlacedDocument {
  readonly assemblyDocument: AssemblyDocument;
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly evaluation: Pick<EvaluationResult, "sketches" | "datums" | "movedReferences">;
}

/** What places bodies, gathered from the document. */
export function bodyTransformContext(
  {
    assemblyDocument,
    features,
    parameters,
    evaluation: { sketches, datums = [], movedReferences = {} },
  }: PlacedDocument,
  bodies: readonly ResultBody[],
  meta: ItemsMeta,
): BodyTransformContext {
  const items = itemsMetaOf(meta);
  // Each folder gets its list up front, so one without bodies is found with an empty list instead
  // of being missing.
  const folderBodies = new Map<string, string[]>(items.folders.map(({ id }) => [id, []]));
  for (const { id } of bodies) {
    // A body is added to every folder around it, not just the nearest, and keeps the order of
    // `bodies` in each. A folder id without a list is skipped.
    for (const folderId of foldersAround(bodyItemKey(id), items)) folderBodies.get(folderId)?.push(id);
  }
  // If the evaluation fails, sources get no parameters at all, not even those that could be worked
  // out.
  const evaluation = evaluateParameters(parameters);
  return {
    assemblyDocument,
    features,
    bodies,
    sketches,
    datums,
    movedReferences,
    items,
    folderBodies,
    parameters: evaluation.ok ? evaluation.values : new Map(),
  };
}
