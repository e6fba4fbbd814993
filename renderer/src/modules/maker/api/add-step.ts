/*
 * Holds what methods that add a step have in common: the parameters, the new step's id and name,
 * and the staged write that appends it. A caller makes the identity first, builds the step with
 * it, and passes the step to `appended`.
 */
import { expectedRevisionSchema, nonEmptyStringSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { offPlaneNotes } from "#interface/agent-api/features/off-plane-notes.ts";
import { validateStored } from "#interface/agent-api/features/validate-stored.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { StagedWrite } from "#interface/agent-api/session/staged-write.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import type { StepIdentity } from "#store/tools/draft-tool.ts";

/** What every method takes that adds a step. */
export const NEW_STEP_PARAMS = { name: nonEmptyStringSchema, expectedRevision: expectedRevisionSchema };

export const newIdentity = (
  { allocateFeatureId }: ApiHandlerContext,
  { name }: ApiParams,
  features: readonly FeatureRecord[],
  kind: string,
  prefix: string,
): StepIdentity => ({ id: allocateFeatureId(kind), name: isString(name) ? name : nextFeatureName(prefix, features) });

/**
 * The step is validated before anything is staged, and it becomes the selection. `result` is
 * spread last, so its keys win over the standard ones and the off-plane notes.
 */
export function appended(features: readonly FeatureRecord[], step: FeatureRecord, result: object): StagedWrite {
  const { id: featureId, kind, name } = validateStored(step);
  return {
    features: [...features, step],
    touched: [featureId],
    selection: [{ kind: "feature", featureId }],
    result: { featureId, kind, name, ...offPlaneNotes(step), ...result },
  };
}
