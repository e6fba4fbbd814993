/*
 * Joins the parts of the loft into one draft tool and adds the step that settles its operation.
 */
import { operationTargets } from "#store/tools/draft-operation.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { settledOperation } from "../operation/settled-operation.ts";

import { createLoftDraft, loftStep, type LoftDraft } from "./draft.ts";
import { loftHandles } from "./handles.ts";
import { loftBadges, loftMeta } from "./options.ts";
import { acceptLoftPick } from "./picks.ts";
import { loftWay } from "./way.ts";

export const loftTool = defineDraftTool<LoftDraft>({
  module: "modeling",
  kinds: ["loft"],
  createDraft: (_, source) => createLoftDraft(source),
  acceptPick: acceptLoftPick,
  // The way is passed as a function, so its places are computed only when they are asked for.
  settle: (draft, source) => settledOperation(draft, draft.profiles, source, () => loftWay(draft, source.evaluation)),
  toFeature: loftStep,
  meta: loftMeta,
  badges: loftBadges,
  handles: loftHandles,
  modifiedBodyIds: operationTargets,
  // Sketch curves serve as guides whatever the draft holds.
  picksSketchCurves: () => true,
});
