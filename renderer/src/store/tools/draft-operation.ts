import { withFields } from "#foundation/basics/values/with-fields.ts";
import {
  OPERATION_LABELS,
  type BodyOperation,
  type BodyOperationFields,
} from "#foundation/model/feature-kinds/body-operation.ts";

import type { FeatureDraft } from "./active-tool.ts";
import type { DraftBadge } from "./draft-tool.ts";

/** A draft whose solid becomes a new body or changes another one. */
export interface OperationDraft extends FeatureDraft {
  readonly operation: BodyOperation;
  readonly targetBodyId?: string;
  /** The user chose the operation, so picks no longer propose one. */
  readonly operationLocked?: boolean;
}

/** Without a target so far, a join or cut takes the body that the draft stands on, else the last one. */
export const operationBadge = <Draft extends OperationDraft>(
  { operation: value }: Draft,
  offered: readonly BodyOperation[] = ["new", "join", "cut"],
  bodyBeneath?: string,
): DraftBadge<Draft> => ({
  ariaLabel: "Operation",
  label: "Operation",
  value,
  // What was only proposed so far then stays.
  repeats: true,
  options: offered.map((operation) => ({ value: operation, label: OPERATION_LABELS[operation] })),
  apply(draft, chosen, { bodies }) {
    const operation = offered.find((each) => each === chosen);
    if (!operation) return draft;
    const targetBodyId = operation === "new" ? undefined : (draft.targetBodyId ?? bodyBeneath ?? bodies.at(-1)?.id);
    return withFields<Draft, OperationDraft>(draft, { operation, targetBodyId, operationLocked: true });
  },
});

/** What the draft's step stores of its operation. */
export const operationFields = ({ operation, targetBodyId }: OperationDraft): BodyOperationFields =>
  operation === "new" || targetBodyId === undefined ? { operation } : { operation, targetBodyId };

export const operationTargets = (draft: OperationDraft): readonly string[] => {
  const { targetBodyId } = operationFields(draft);
  return targetBodyId === undefined ? [] : [targetBodyId];
};
