import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { bodiesBefore } from "#foundation/model/evaluation/bodies-before.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { modelInSight } from "./model-in-sight.ts";

/** What is in sight of the bodies that the step can work on. */
export function modelBefore(
  { id }: Pick<FeatureRecord, "id">,
  state: DraftSource,
  profiles: readonly ExtrudeProfile[],
): EvaluationResult {
  const model = modelInSight(state, profiles);
  return { ...model, bodies: bodiesBefore(id, state.features, model) };
}
