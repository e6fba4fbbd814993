import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";

import type { DocumentRuntime } from "./document-runtime.ts";
import type { DocumentFields } from "./document-state.ts";
import { activeFeatures } from "./evaluation/active-features.ts";
import { evaluateDocument, rememberEvaluation } from "./evaluation/document-evaluation.ts";

/** Puts another list of steps in place, with whatever changes together with it, and evaluates it. */
export function replaceDocument(
  runtime: DocumentRuntime,
  features: readonly FeatureRecord[],
  patch: Partial<DocumentFields>,
  result?: EvaluationResult,
): void {
  const { features: former, rollbackBefore } = runtime.get();
  runtime.set({
    features,
    rollbackBefore: nextBar(former, rollbackBefore, features),
    documentPreview: null,
    // Nobody is to take the former evaluation for that of the new steps.
    evaluationPending: true,
    ...patch,
  });
  if (result) rememberEvaluation(runtime, activeFeatures(features, runtime.get().rollbackBefore), result);
  evaluateDocument(runtime);
}

/** A rollback bar whose step is gone moves to the next step that is left, or to the end. */
function nextBar(
  former: readonly FeatureRecord[],
  rollbackBefore: string | null,
  features: readonly FeatureRecord[],
): string | null {
  const at = former.findIndex(({ id }) => id === rollbackBefore);
  if (at < 0) return null;
  const ids = new Set(features.map(({ id }) => id));
  return former.slice(at).find(({ id }) => ids.has(id))?.id ?? null;
}
