import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { withFormulaWarnings } from "#foundation/model/parameters/formula-warnings.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

import { ApiError } from "../errors/api-error.ts";
import { evaluationFailedError, featureFailedHint } from "../errors/error-makers.ts";

import type { EvaluationSummary } from "./staged-write.ts";
import { summarizeBodies } from "./summarize-bodies.ts";

const evaluationSummary = ({ errors, warnings, bodies }: EvaluationResult): EvaluationSummary => ({
  errors,
  warnings,
  bodies: summarizeBodies(bodies),
});

/** What the document will make of steps that wait in a transaction. */
export const stagedSummary = (
  { getState }: DocumentStore,
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
): EvaluationSummary =>
  evaluationSummary(withFormulaWarnings(evaluation, features, parameterValues(getState().parameters)));

/** What the document makes after a change that stands already; fails when that can't be computed. */
export async function summaryAfterChange({ getState }: DocumentStore): Promise<EvaluationSummary> {
  await getState().whenSettled();
  const { evaluation, evaluationError } = getState();
  if (!evaluationError) return evaluationSummary(evaluation);
  throw evaluationFailedError("The document was changed, but could not be computed", evaluationError, true);
}

/**
 * Fails when the kernel rejected a step that the client made or changed; errors of other steps are only reported. Given
 * the steps, it names the one that failed, for a client that has changed something else.
 */
export function assertNoFeatureErrors(
  touched: Iterable<string>,
  { errors, errorRefs }: EvaluationResult,
  features: readonly FeatureRecord[] = [],
): void {
  const failures = [...touched].flatMap((featureId) => {
    const error = errors[featureId];
    const refs = errorRefs?.[featureId];
    return error === undefined ? [] : [{ featureId, error, ...(refs && { refs }) }];
  });
  const [first] = failures;
  if (!first) return;
  const name = features.find(({ id }) => id === first.featureId)?.name;
  const step = name === undefined ? "the feature" : `"${name}"`;
  throw new ApiError("featureFailed", `The kernel rejected ${step}: ${first.error}`, {
    hint: featureFailedHint(first.error),
    details: { failures, committed: false },
  });
}
