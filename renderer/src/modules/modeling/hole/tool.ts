/*
 * Joins the hole's draft, picks, handles, badges and step into one draft tool; it keeps no state
 * of its own.
 */
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { createHoleDraft, holeFeature, type HoleDraft } from "./draft.ts";
import { holeGuides, holeHandles } from "./handles.ts";
import { holeBadges, holeMeta } from "./options.ts";
import { acceptHoleEmptyClick, acceptHoleHandleClick, acceptHolePick } from "./picks.ts";

export const holeTool = defineDraftTool<HoleDraft>({
  module: "modeling",
  kinds: ["hole"],
  createDraft: (_kind, source) => createHoleDraft(source),
  acceptPick: acceptHolePick,
  acceptEmptyClick: acceptHoleEmptyClick,
  acceptHandleClick: acceptHoleHandleClick,
  toFeature: holeFeature,
  meta: holeMeta,
  badges: holeBadges,
  handles: holeHandles,
  guides: holeGuides,
  // The hole changes the body that its face lies on, so the id is read from the face and can't
  // disagree with it.
  modifiedBodyIds: ({ face }) => [face.bodyId],
});
