import type { AssemblyDocument } from "../assembly/assembly-document.ts";
import type { ResultBody } from "../evaluation/result-body.ts";
import { bodyItemKey } from "../items/item-keys.ts";
import { foldersAround, type ItemsMeta } from "../items/items-meta.ts";
import { evaluateParameters } from "../parameters/evaluate.ts";
import type { Parameter } from "../parameters/parameter.ts";

import type { BodyTransformContext } from "./body-transforms.ts";

interface PlacedDocument {
  readonly assemblyDocument: AssemblyDocument;
  readonly parameters: readonly Parameter[];
}

/** What places bodies, gathered from the document. */
export function bodyTransformContext(
  { assemblyDocument, parameters }: PlacedDocument,
  bodies: readonly ResultBody[],
  items: ItemsMeta,
): BodyTransformContext {
  const folderBodies = new Map<string, string[]>(items.folders.map(({ id }) => [id, []]));
  for (const { id } of bodies) {
    for (const folderId of foldersAround(bodyItemKey(id), items)) folderBodies.get(folderId)?.push(id);
  }
  const evaluation = evaluateParameters(parameters);
  return { assemblyDocument, bodies, folderBodies, parameters: evaluation.ok ? evaluation.values : new Map() };
}
