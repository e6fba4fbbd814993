import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { modelInSight } from "./model-in-sight.ts";

/** Of the bodies in sight, those that a step can work on: neither its own nor any of later steps. */
export function modelBefore(
  { id }: Pick<FeatureRecord, "id">,
  state: DraftSource,
  profiles: readonly ExtrudeProfile[],
): EvaluationResult {
  const model = modelInSight(state, profiles);
  const position = state.features.findIndex((feature) => feature.id === id);
  const earlier = new Set(state.features.slice(0, Math.max(0, position)).map((feature) => feature.id));
  return { ...model, bodies: model.bodies.filter(({ createdBy }) => earlier.has(createdBy)) };
}
