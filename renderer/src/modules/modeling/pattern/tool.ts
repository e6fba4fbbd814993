/*
 * Defines the pattern tool and what a pick does to its draft. The draft starts from the selection,
 * takes in one pick after another and is at last spread into a step. A pick is tried as an axis
 * first; only if it gives none does it switch a sketch or a body in or out of the items.
 */
import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { nonEmpty, withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { pickAxisReference } from "#store/tools/picked-references.ts";

import { axisGuide } from "../axes-and-planes/about-axis.ts";
import { itemsCentre } from "../axes-and-planes/items-box.ts";

import { withAxis } from "./changes.ts";
import { createPatternDraft, hasItems, type PatternDraft } from "./draft.ts";
import { patternHandles } from "./handles.ts";
import { patternBadges, patternMeta } from "./options.ts";

export const patternTool = defineDraftTool<PatternDraft>({
  module: "modeling",
  kinds: ["pattern"],
  createDraft: (_, source) => createPatternDraft(source),
  acceptPick(draft, pick, evaluation) {
    const changed = withFields(draft, changesBy(draft, pick, evaluation));
    // A pick that would take away the last item is ignored, so the draft keeps something to
    // pattern.
    return hasItems(changed) ? changed : draft;
  },
  toFeature: (draft, identity) => ({ ...identity, suppressed: false, ...draft }),
  meta: patternMeta,
  badges: patternBadges,
  handles: patternHandles,
  // The guide gets an axis only for a circular pattern.
  guides: (draft, evaluation) =>
    axisGuide(
      draft.pattern.kind === "circular" ? axisLine(evaluation, draft.pattern.axis) : null,
      itemsCentre(evaluation, draft),
    ),
  picksSketchLines: () => true,
});

function changesBy(
  { pattern, bodyIds, sketchIds = [] }: PatternDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): FieldChanges<PatternDraft> {
  // A straight curve can serve either kind as its axis, any other only a circular pattern.
  const axis = pickAxisReference(pick, evaluation, ({ curve }) => curve === "line" || pattern.kind === "circular");
  if (axis) return { pattern: withAxis(pattern, axis) };
  if (pick.kind === "sketchProfile") return { sketchIds: nonEmpty(toggleId(sketchIds, pick.featureId)) };
  // A face stands for its whole body. Picks of other kinds change nothing.
  return pick.kind === "body" || pick.kind === "face" ? { bodyIds: toggleId(bodyIds, pick.bodyId) } : {};
}
