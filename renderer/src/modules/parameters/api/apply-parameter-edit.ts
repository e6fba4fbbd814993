/*
 * Carries one parameter change from the API to the document: plans it, evaluates the planned
 * features in the kernel, and applies the plan only if no feature newly fails. Refusals by the
 * planner leave as an ApiError built by refusalError. The order matters, since the errors known
 * before the change are the baseline for judging the errors after it.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { ApiError, type ApiErrorCode } from "#interface/agent-api/errors/api-error.ts";
import { formulaHint } from "#interface/agent-api/errors/formula-hint.ts";
import { assertNoFeatureErrors, summaryAfterChange } from "#interface/agent-api/session/evaluation-report.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";

import { parametersSlice } from "../parameters-slice.ts";
import type { ParameterChange } from "../planning/parameter-change.ts";
import type { PlanRefusal, RefusalCause } from "../planning/parameter-plan.ts";

export const PARAMETERS_HINT = "parameters.list returns every parameter with its id and name.";

/** One step of undo, which the kernel has accepted; whatever stands in its way changes nothing. */
export async function applyParameterEdit(context: ApiHandlerContext, change: ParameterChange) {
  if (context.transactionOpen()) {
    throw new ApiError("transactionState", "Parameters cannot be changed inside a transaction", {
      hint: "Commit or roll back the transaction first; a parameter edit is one undo step on its own.",
    });
  }
  context.ensureWritable();
  const actions = parametersSlice.of(context.state());
  const plan = await actions.planParameterChange(change);
  if (!plan.ok) throw refusalError(plan);

  await context.kernelReady();
  // Errors still being computed for the current document would make a wrong baseline, so the store
  // settles before they are read.
  await context.state().whenSettled();
  const before = await errorsBefore(context);
  const evaluation = await context.evaluate(plan.features);
  // Only steps that worked before count against the edit: with a fillet failing before and the
  // fillet plus a shell after, the shell alone is reported. A null baseline leaves the list empty,
  // as new failures cannot be told from old ones.
  const newlyFailed = Object.keys(evaluation.errors).filter((id) => before !== null && before[id] === undefined);
  assertNoFeatureErrors(newlyFailed, evaluation, plan.features);

  // The evaluation took time, so writability is checked again, and a plan that no longer fits the
  // document is answered as a conflict.
  context.ensureWritable();
  const applied = actions.applyParameterPlan(plan, { evaluation });
  if (!applied.ok) throw new ApiError("conflict", applied.message, { hint: "Re-read the document and retry." });
  const { id, resolvedSketchIds, changedFeatureIds } = applied;
  const revision = context.revision();
  const summary = await summaryAfterChange(context.store);
  return { id, result: { committed: true, revision, resolvedSketchIds, changedFeatureIds, ...summary } };
}

/** Null where the document could not be computed: nobody knows then which steps failed. */
async function errorsBefore({ state, evaluate }: ApiHandlerContext): Promise<EvaluationResult["errors"] | null> {
  const { evaluation, evaluationError, features, rollbackBefore } = state();
  // Without a rollback bar the stored evaluation already covers the History, so no second run is
  // needed.
  if (rollbackBefore === null) return evaluationError ? null : evaluation.errors;
  // A change counts for the whole History, also while the user looks at an earlier step.
  return evaluate(features).then(
    ({ errors }) => errors,
    () => null,
  );
}

/**
 * The full Record makes a new refusal kind a type error until it has a code.
 */
const CODES: Readonly<Record<RefusalCause["kind"], ApiErrorCode>> = {
  conflicts: "sketchConflict",
  used: "conflict",
  outOfRange: "invalidParams",
  unknownParameter: "notFound",
  invalid: "invalidParams",
};
const HINTS: Partial<Record<RefusalCause["kind"], string>> = {
  used: "Give the fields in details.usages a number or another formula first.",
  conflicts: "Choose a value the dependent sketches can satisfy; nothing was changed.",
  outOfRange: "Choose a value within the range, or change the range first (min/max); values are never clamped.",
  unknownParameter: PARAMETERS_HINT,
};

/** Formulas of features read more. */
const NAMES_HINT = `A parameter reads only other parameters, no sketch dimensions. ${PARAMETERS_HINT}`;

/**
 * Splits the cause: kind picks the code and hint, the other fields become details. Details carry
 * `committed: false` except for a parameter in use. The message is searched for a hint only where
 * HINTS has no entry, which is the case for `invalid`.
 */
function refusalError({ message, cause }: PlanRefusal): ApiError {
  const { kind, ...details } = cause;
  const hint = HINTS[kind] ?? formulaHint(message) ?? (message.includes("unknown name") ? NAMES_HINT : undefined);
  return new ApiError(CODES[kind], message, {
    ...(hint !== undefined && { hint }),
    ...(Object.keys(details).length > 0 && { details: { ...details, ...(kind !== "used" && { committed: false }) } }),
  });
}
