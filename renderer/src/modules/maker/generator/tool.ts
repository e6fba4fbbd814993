/*
 * Defines the single draft tool that serves every kind in PLACED_KINDS. What differs between kinds
 * comes from PART_KINDS, while the draft functions handle creation, picks and the finished
 * feature. Each change made through a badge yields a new draft from the former one.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import { awaitsPlace, bodyBeneath } from "#store/tools/draft-on-plane.ts";
import { operationBadge } from "#store/tools/draft-operation.ts";
import type { DraftBadge } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { visibleBodies } from "#view/snapping/visible-bodies.ts";

import {
  bodyFields,
  createMakerDraft,
  generatorAcceptEmptyClick,
  generatorAcceptPick,
  generatorFeature,
  onItsSide,
  type GeneratorDraft,
} from "./draft.ts";
import { generatorHandles } from "./handles.ts";
import { chosenFields, chosenValue } from "./part-kind.ts";
import { PART_KINDS, PLACED_KINDS } from "./part-kinds.ts";

/**
 * The pocket's prompt is chosen before the plane is looked at, so it stays the same on a face and
 * off it.
 */
function promptOf({ kind, plane }: GeneratorDraft): string {
  if (kind === "partPocket") return "Click on the face where the pocket goes; turn it with the arc.";
  return plane.kind === "face"
    ? "On the face: drag the handles or type values; click another face or a construction plane to move it."
    : "Click a planar face or a construction plane to place it there; drag the handles or type values.";
}

/**
 * The kind's own choices come first and the operation last. They are computed from the current
 * params, because a kind may offer different choices for different params.
 */
function generatorBadges(draft: GeneratorDraft): readonly DraftBadge<GeneratorDraft>[] {
  const { choices, onFace } = PART_KINDS[draft.kind];
  const own = (choices?.(draft.params) ?? []).map((choice): DraftBadge<GeneratorDraft> => ({
    ariaLabel: choice.label,
    value: chosenValue(choice, draft.params),
    options: choice.options,
    // The chosen fields are laid over the former params, so that those the choice doesn't mention
    // survive. A choice with its own choose function may change several at once.
    apply: (former, value) =>
      onItsSide(withFields(former, { params: { ...former.params, ...chosenFields(choice, value) } })),
  }));
  // Kinds without onFace have no operation to choose, so they get no such badge.
  if (!onFace) return own;
  const operation = operationBadge(draft, undefined, bodyBeneath(draft));
  // The badge's own apply is wrapped so that a change of operation passes through onItsSide just
  // as a change of params does.
  return [...own, { ...operation, apply: (...choice) => onItsSide(operation.apply(...choice)) }];
}

/** Without the holes of hidden bodies. */
const inSight = (evaluation: EvaluationResult): EvaluationResult => ({
  ...evaluation,
  bodies: visibleBodies({ ...documentStore.getState(), evaluation }),
});

/** One tool for all parts that stand on a plane. */
export const generatorDraftTool = defineDraftTool<GeneratorDraft>({
  module: "maker",
  kinds: PLACED_KINDS,
  // No params are handed over here, unlike in startFeatureTool, which passes those of its caller.
  createDraft: (kind, source) => createMakerDraft(kind, source),
  // Picks are resolved against the visible bodies only; with the full evaluation a part could be
  // seated in a hole that the user doesn't see.
  acceptPick: (draft, pick, evaluation) => generatorAcceptPick(draft, pick, inSight(evaluation)),
  acceptEmptyClick: (draft, ray, evaluation) => generatorAcceptEmptyClick(draft, ray, inSight(evaluation)),
  mostEmptyClicksFinish: true,
  toFeature: generatorFeature,
  meta: (draft) => ({ label: PART_KINDS[draft.kind].toolLabel(draft.params), shortcut: "", prompt: promptOf(draft) }),
  badges: generatorBadges,
  handles: generatorHandles,
  // The body that the operation targets, or an empty list where bodyFields names none.
  modifiedBodyIds(draft) {
    const { targetBodyId } = bodyFields(draft);
    return targetBodyId ? [targetBodyId] : [];
  },
  awaitsPlace,
  namePrefix: ({ kind, params }) => PART_KINDS[kind].namePrefix(params),
});
