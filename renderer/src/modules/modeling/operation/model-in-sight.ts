import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";
import { visibleBodies } from "#view/snapping/visible-bodies.ts";

const NONE: readonly string[] = [];

/** The same object until something changes: what is found out about a model is remembered with it. */
const withoutHidden = rememberLast(
  (
    evaluation: EvaluationResult,
    hiddenBodyIds: DocumentFields["hiddenBodyIds"],
    isolatedBodyIds: DocumentFields["isolatedBodyIds"],
  ): EvaluationResult => ({ ...evaluation, bodies: visibleBodies({ evaluation, hiddenBodyIds, isolatedBodyIds }) }),
);

/**
 * The bodies that a tool may cut or join without being told to. One that is hidden would change unseen, and nothing
 * seem to happen, also when the profile was drawn on its face.
 */
export function modelInSight({
  evaluation,
  hiddenBodyIds = NONE,
  isolatedBodyIds = null,
}: DraftSource): EvaluationResult {
  if (hiddenBodyIds.length === 0 && isolatedBodyIds === null) return evaluation;
  return withoutHidden(evaluation, hiddenBodyIds, isolatedBodyIds);
}
