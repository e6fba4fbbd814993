/*
 * Builds the assembly scene for the given bodies and features and derives from it which of them
 * print together. The evaluation and features come from the caller, while the assembly and items
 * are read from their stores at the moment of the call.
 */
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

import { printGrouping, type PrintGrouping } from "../clearance/print-grouping.ts";

/** Which of those bodies the document's assembly prints together. */
export function documentPrintGrouping(evaluation: EvaluationResult, features: readonly FeatureRecord[]): PrintGrouping {
  const { assembly } = documentStore.getState().assemblyDocument;
  return printGrouping(buildAssemblyScene(assembly, features, evaluation, itemsStore.getState()));
}
