import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { bodiesBefore } from "#foundation/model/evaluation/bodies-before.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { modelInSight } from "./model-in-sight.ts";

/** What is in sight of the bodies that the step can work on. */
export function modelBefore({ id }: Pick<FeatureRecord, "id">, state: DraftSource): EvaluationResult {
  const model = modelInSight(state);
  return { ...model, bodies: bodiesBefore(id, state.features, model) };
}
