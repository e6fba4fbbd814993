/*
 * Registers align as a draft tool by joining its draft, badges, handles and stored step. Picks
 * fill the moving reference at step 0 and the target after that, and each accepted pick gives a
 * new draft from which the rest is derived.
 */
import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { axisLine } from "#foundation/model/evaluation/axis-line.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { twoSteps } from "#store/tools/two-steps.ts";

import { axisGuide } from "../axes-and-planes/about-axis.ts";

import {
  alignStep,
  createAlignDraft,
  movingBodyIds,
  pairProblem,
  pickedAlignReference,
  withMovingBodies,
  type AlignDraft,
} from "./draft.ts";
import { alignHandles } from "./handles.ts";
import { alignBadges, alignMeta } from "./options.ts";

export const alignTool = defineDraftTool<AlignDraft>({
  module: "modeling",
  kinds: ["align"],
  createDraft: (_, source) => createAlignDraft(source),
  acceptPick(draft, pick, evaluation) {
    const picksMoving = draft.step === 0;
    // Tested before the reference lookup, because here a whole body is no reference: picking it
    // adds it to the bodies that move along, and picking it again removes it.
    if (pick.kind === "body" && picksMoving) return withMovingBodies(draft, toggleId(draft.bodyIds ?? [], pick.bodyId));
    const reference = pickedAlignReference(pick, evaluation);
    if (!reference) return draft;
    const changed = withFields(draft, picksMoving ? { from: reference } : { to: reference });
    // The changed pair is checked before it is taken over. If it doesn't fit, the old draft is
    // returned and the earlier references stay.
    return pairProblem(changed) === undefined ? withMovingBodies(changed) : draft;
  },
  toFeature: alignStep,
  meta: alignMeta,
  badges: alignBadges,
  handles: alignHandles,
  guides: ({ to }, evaluation) => axisGuide(to.kind === "axis" ? axisLine(evaluation, to.axis) : null),
  steps: twoSteps("Moving reference", "Target"),
  modifiedBodyIds: movingBodyIds,
  ghostsModifiedBodies: () => true,
  picksSketchLines: () => true,
});
