import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";

/** Part of an answer: by step, why it fails. */
export type FailedSteps = Partial<Pick<EvaluationResult, "errors">>;

/** Told with whatever is made of the shown bodies, which may lack these steps. Exact solids are refused until all work. */
export const failedSteps = ({ errors }: EvaluationResult): FailedSteps =>
  Object.keys(errors).length > 0 ? { errors } : {};
