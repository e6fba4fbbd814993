/*
 * Refits a draft's operation and target body to its profiles: autoOperation works both out from
 * the given evaluation, and the draft is handed on with the two fields replaced.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { OperationDraft } from "#store/tools/draft-operation.ts";

import { autoOperation } from "./auto-operation.ts";

/** The operation follows the profiles until the user has chosen one. */
export function refreshAutoOperation<Draft extends OperationDraft>(
  draft: Draft,
  profiles: readonly ExtrudeProfile[],
  evaluation: EvaluationResult,
): Draft {
  // A locked draft comes back as the same object, with its target body untouched.
  if (draft.operationLocked) return draft;
  const { operation, targetBodyId } = autoOperation(evaluation, profiles);
  return withFields<Draft, OperationDraft>(draft, { operation, targetBodyId });
}
