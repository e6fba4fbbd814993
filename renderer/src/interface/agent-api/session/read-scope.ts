import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { activeFeatures as featuresBeforeBar } from "#store/document/evaluation/active-features.ts";
import { whenSavedStateLoaded } from "#store/project-file/saver-registry.ts";

import { ApiError } from "../errors/api-error.ts";
import { evaluationFailedError } from "../errors/error-makers.ts";
import { rememberShownModel } from "../references/shown-model.ts";

import { evaluateSteps } from "./evaluate-steps.ts";
import type { ApiParams } from "./handler-context.ts";
import type { ApiTransaction, SessionRuntime } from "./session-runtime.ts";

/** The transaction whose steps are to be read; null for those of the document. */
function readTransaction({ transaction }: SessionRuntime, { scope }: ApiParams): ApiTransaction | null {
  if (scope === "staged" && !transaction) {
    throw new ApiError("transactionState", 'No transaction is open (scope "staged")');
  }
  return scope === "committed" ? null : transaction;
}

export const readFeatures = (runtime: SessionRuntime, params: ApiParams): readonly FeatureRecord[] =>
  readTransaction(runtime, params)?.staged ?? runtime.store.getState().features;

export function activeFeatures(runtime: SessionRuntime, params: ApiParams): readonly FeatureRecord[] {
  const { features, rollbackBefore } = runtime.store.getState();
  return readTransaction(runtime, params)?.staged ?? featuresBeforeBar(features, rollbackBefore);
}

export function readEvaluation(runtime: SessionRuntime, params: ApiParams): Promise<EvaluationResult> {
  const transaction = readTransaction(runtime, params);
  return transaction ? stagedEvaluation(runtime, transaction) : committedEvaluation(runtime);
}

/** Fails when the document could not be computed. By then its project is wholly open, with the meshes beside it. */
export async function committedEvaluation({ store, kernel }: SessionRuntime): Promise<EvaluationResult> {
  await whenSavedStateLoaded();
  await kernel.whenReady();
  await store.getState().whenSettled();
  const { evaluation, evaluationError } = store.getState();
  if (!evaluationError) return evaluation;
  throw evaluationFailedError("The document could not be computed", evaluationError);
}

/** What a change builds on: nothing when the document could not be computed, so that clients can still mend it. */
export async function evaluationBeforeChange({ store, kernel }: SessionRuntime): Promise<EvaluationResult> {
  await kernel.whenReady();
  await store.getState().whenSettled();
  const { evaluation, evaluationError, features, rollbackBefore } = store.getState();
  const found = evaluationError ? EMPTY_EVALUATION : evaluation;
  if (rollbackBefore === null) return found;
  // A change counts for the whole History, also while the user looks at an earlier step.
  const whole = await evaluateSteps(kernel, features).catch(() => found);
  if (whole !== found) rememberShownModel(whole, found);
  return whole;
}

export async function stagedEvaluation(
  runtime: SessionRuntime,
  transaction: ApiTransaction,
): Promise<EvaluationResult> {
  const { staged } = transaction;
  if (transaction.evaluation) return transaction.evaluation;
  const { features, rollbackBefore } = runtime.store.getState();
  // Until something is staged, the document knows the answer.
  if (staged === features && rollbackBefore === null) return committedEvaluation(runtime);
  const evaluation = await evaluateSteps(runtime.kernel, staged);
  if (runtime.transaction === transaction) runtime.transaction = { ...transaction, evaluation };
  return evaluation;
}
