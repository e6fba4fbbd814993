/*
 * Builds the card content for a feature draft from the steps, badges and notes that its tool
 * declares. The options don't hold state: their handlers send an updater to the document state,
 * and the card is built anew from the resulting draft.
 */
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftBadge } from "#store/tools/draft-tool.ts";
import { draftBadges, draftMeta, draftSteps } from "#store/tools/draft-tools.ts";

function stepOptions(state: DocumentState, draft: FeatureDraft): readonly ToolOption[] {
  const steps = draftSteps(draft);
  if (!steps) return [];
  const { labels, current } = steps;
  // The updater works on the draft as it is when the handler runs, not on the one this card was
  // built from.
  const onGo = (step: number): void => state.updateFeatureDraft((now) => steps.go(now, step));
  const bar: ToolOption = {
    kind: "steps",
    id: "steps",
    label: "Step",
    ariaLabel: "Tool steps",
    steps: labels,
    current,
    onGo,
  };
  // The last step has no "Next". With three labels, step 1 offers it and leads to step 2, where
  // only the bar remains.
  if (current >= labels.length - 1) return [bar];
  const onRun = (): void => onGo(current + 1);
  return [bar, { kind: "action", id: "next", label: "", ariaLabel: "Next step", text: "Next", icon: "next", onRun }];
}

/** The steps of a draft's tool, then a choice for each of its badges, then its notes. */
export function draftCard(state: DocumentState, draft: FeatureDraft): ToolCardContent {
  const choiceOf = (badge: DraftBadge): ToolOption => ({
    ...badge,
    kind: "choice",
    id: badge.ariaLabel,
    label: badge.label ?? badge.ariaLabel,
    onChange: (value) => state.updateFeatureDraft((now, evaluation) => badge.apply(now, value, evaluation)),
  });
  const choices = draftBadges(draft, state.evaluation).map(choiceOf);
  // Notes are taken out of the metadata because they become options; a draft without notes counts
  // as having an empty list.
  const { notes = [], ...meta } = draftMeta(draft);
  const told = notes.map((text): ToolOption => ({ kind: "note", id: text, label: "", text }));
  return { cardId: `feature:${draft.kind}`, ...meta, options: [...stepOptions(state, draft), ...choices, ...told] };
}
