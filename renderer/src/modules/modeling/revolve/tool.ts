/*
 * Registers the revolve tool by joining the draft, its handles, badges and guides into one
 * definition. A pick changes the axis or the profile, settling then works out the operation from
 * the space the profile sweeps through, and the draft finally becomes a step.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { operationTargets } from "#store/tools/draft-operation.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { pickAxisReference, pickedProfile } from "#store/tools/picked-references.ts";

import { settledOperation } from "../operation/settled-operation.ts";

import { createRevolveDraft, revolveStep, type RevolveDraft } from "./draft.ts";
import { revolveGuides, revolveHandles } from "./handles.ts";
import { revolveBadges, revolveMeta } from "./options.ts";
import { revolveWay } from "./way.ts";

export const revolveTool = defineDraftTool<RevolveDraft>({
  module: "modeling",
  kinds: ["revolve"],
  createDraft: (_, source) => createRevolveDraft(source),
  // An axis is tried first, so a pick that could serve as either changes the axis. A pick that is
  // neither returns the same draft object, unchanged.
  acceptPick(draft, pick, evaluation) {
    const axis = pickAxisReference(pick, evaluation);
    if (axis) return withFields(draft, { axis });
    const profile = pickedProfile(pick, evaluation);
    return profile ? withFields(draft, { profile }) : draft;
  },
  // The way is handed over as a function, so it is computed only if the settling calls for it.
  settle: (draft, source) =>
    settledOperation(draft, [draft.profile], source, () => revolveWay(draft, source.evaluation)),
  toFeature: revolveStep,
  meta: revolveMeta,
  badges: revolveBadges,
  handles: revolveHandles,
  guides: revolveGuides,
  modifiedBodyIds: operationTargets,
  picksSketchLines: () => true,
});
