import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { OperationDraft } from "#store/tools/draft-operation.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { autoOperation } from "./auto-operation.ts";
import { bodyInWay, type Passage } from "./body-in-way.ts";
import { modelInSight } from "./model-in-sight.ts";

/**
 * The operation follows the profiles until the user has chosen one. That is then done to the body that they stand on,
 * else to the one in their way.
 */
export function settledOperation<Draft extends OperationDraft>(
  draft: Draft,
  profiles: readonly ExtrudeProfile[],
  source: DraftSource,
  way: () => readonly Passage[],
): Draft {
  const model = modelInSight(source);
  const { operation, targetBodyId } = autoOperation(model, profiles);
  if (!draft.operationLocked) return withFields<Draft, OperationDraft>(draft, { operation, targetBodyId });
  if (draft.operation === "new") return draft;
  const target = targetBodyId ?? bodyInWay(model, way()) ?? model.bodies.at(-1)?.id;
  return withFields<Draft, OperationDraft>(draft, { targetBodyId: target });
}
