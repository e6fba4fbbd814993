import { withFields } from "#foundation/basics/values/with-fields.ts";
import { operationTargets } from "#store/tools/draft-operation.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { pickedAxis, pickedProfile } from "#store/tools/picked-references.ts";

import { refreshAutoOperation } from "../operation/proposed-operation.ts";

import { createRevolveDraft, revolveStep, type RevolveDraft } from "./draft.ts";
import { revolveGuides, revolveHandles } from "./handles.ts";
import { revolveBadges, revolveMeta } from "./options.ts";

export const revolveTool = defineDraftTool<RevolveDraft>({
  module: "modeling",
  kinds: ["revolve"],
  createDraft: (_, source) => createRevolveDraft(source),
  acceptPick(draft, pick, evaluation) {
    const axis = pickedAxis(pick, evaluation);
    if (axis) return withFields(draft, { axis });
    const profile = pickedProfile(pick, evaluation);
    return profile ? refreshAutoOperation(withFields(draft, { profile }), [profile], evaluation) : draft;
  },
  toFeature: revolveStep,
  meta: revolveMeta,
  badges: revolveBadges,
  handles: revolveHandles,
  guides: revolveGuides,
  modifiedBodyIds: operationTargets,
  picksSketchLines: () => true,
});
