import { withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";

import type { FeatureDraft } from "./active-tool.ts";
import type { DraftBadge } from "./draft-tool.ts";

interface Choice<Draft extends FeatureDraft, Value extends string> extends Pick<
  DraftBadge,
  "ariaLabel" | "label" | "value" | "presentation"
> {
  /** By value, in their order. */
  readonly labels: Readonly<Partial<Record<Value, string>>>;
  /** Puts the badge among the further options, and counts as untouched there. */
  readonly usual?: NoInfer<Value>;
  /** Gets only a listed value that isn't the current one. */
  readonly choose: (value: NoInfer<Value>, draft: Draft, evaluation: EvaluationResult) => NoInfer<FieldChanges<Draft>>;
}

/** An option of the tool card, from its labels and the fields that a choice changes. */
export function choiceBadge<Draft extends FeatureDraft, Value extends string>({
  labels,
  usual,
  choose,
  ...badge
}: Choice<Draft, Value>): DraftBadge<Draft> {
  const isOffered = (value: string): value is Value => Object.hasOwn(labels, value);
  return {
    ...badge,
    ...(usual === undefined ? {} : { advanced: true, defaultValue: usual }),
    options: Object.keys(labels)
      .filter(isOffered)
      .map((value) => ({ value, label: labels[value] ?? value })),
    apply: (draft, value, evaluation) =>
      isOffered(value) && value !== badge.value ? withFields(draft, choose(value, draft, evaluation)) : draft,
  };
}
