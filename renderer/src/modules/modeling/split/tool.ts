/*
 * Registers the split tool by joining the draft, its picks, badges and prompt with the plane's
 * handle and guide. The handle and the guide share one box round all split bodies, which is null
 * when something other than the plane splits.
 */
import type { Box3 } from "#foundation/geometry/box3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { itemsBox } from "../axes-and-planes/items-box.ts";
import { planeGuide, planeOffsetHandles } from "../axes-and-planes/plane-controls.ts";

import { createSplitDraft, splitBodyIds, splitsByPlane, type SplitDraft } from "./draft.ts";
import { splitBadges, splitMeta } from "./options.ts";
import { acceptSplitPick } from "./picks.ts";

/** What the plane cuts; null while something else splits. */
const cutBox = (draft: SplitDraft, evaluation: EvaluationResult): Box3 | null =>
  splitsByPlane(draft) ? itemsBox(evaluation, { bodyIds: splitBodyIds(draft) }) : null;

export const splitTool = defineDraftTool<SplitDraft>({
  module: "modeling",
  kinds: ["split"],
  createDraft: (_, source) => createSplitDraft(source),
  acceptPick: acceptSplitPick,
  // The draft is spread last and whole, so a field added to it also lands in the stored step.
  toFeature: (draft, identity) => ({ ...identity, suppressed: false, ...draft }),
  meta: splitMeta,
  badges: splitBadges,
  handles: (draft, evaluation) => planeOffsetHandles("Split plane offset", draft, cutBox(draft, evaluation)),
  guides: (draft, evaluation) => planeGuide(draft.plane, cutBox(draft, evaluation), evaluation),
  modifiedBodyIds: splitBodyIds,
  // Sketch curves can be splitters whatever the draft holds.
  picksSketchCurves: () => true,
});
