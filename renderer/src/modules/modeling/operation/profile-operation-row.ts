import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { BODY_OPERATIONS, type BodyOperation } from "#foundation/model/feature-kinds/body-operation.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { operationRow } from "#interface/history-cards/common-rows.ts";
import type { ChoiceRow } from "#interface/history-cards/step-row.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { autoOperation } from "./auto-operation.ts";
import { bodyInWay, type Passage } from "./body-in-way.ts";
import { modelBefore } from "./model-before.ts";

type ProfileStep = FeatureRecord & { readonly operation: BodyOperation; readonly targetBodyId?: string };

/** Without a target yet, the step works on the body that its profiles stand on, else on the one in its way. */
export const profileOperationRow = (
  step: ProfileStep,
  profiles: readonly ExtrudeProfile[],
  state: DraftSource,
  way: () => readonly Passage[],
): ChoiceRow =>
  operationRow(step, BODY_OPERATIONS, () => {
    const model = modelBefore(step, state);
    return autoOperation(model, profiles).targetBodyId ?? bodyInWay(model, way());
  });
