import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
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
 * seem to happen; but a profile that was drawn on a face goes on from there.
 */
export function modelInSight(
  { evaluation, features, hiddenBodyIds = NONE, isolatedBodyIds = null }: DraftSource,
  profiles: readonly ExtrudeProfile[],
): EvaluationResult {
  if (hiddenBodyIds.length === 0 && isolatedBodyIds === null) return evaluation;
  const inSight = withoutHidden(evaluation, hiddenBodyIds, isolatedBodyIds);
  const drawnOn = profiles.flatMap((profile) => {
    const plane = profile.kind === "face" ? profile : sketchFeatureById(features, profile.featureId)?.plane;
    return plane?.kind === "face" ? [plane.face.bodyId] : [];
  });
  return drawnOn.every((bodyId) => inSight.bodies.some(({ id }) => id === bodyId)) ? inSight : evaluation;
}
