/*
 * Puts the offset tool together from its sibling modules; only the start of a draft is settled
 * here, and picks, handles, badges and the finished step are handed on.
 */
import { defineDraftTool } from "#store/tools/draft-tools.ts";

import { bodyOfFaces, onlySelectedFaces, refusalOfFaces } from "../face-list.ts";

import { offsetFaceToFeature, type OffsetFaceDraft } from "./draft.ts";
import { offsetFaceHandles } from "./handles.ts";
import { offsetFaceBadges, offsetFacePrompt } from "./options.ts";
import { acceptOffsetFacePick } from "./picks.ts";

/**
 * Not 0, so offsetFaceToFeature accepts a fresh draft at once; the minus sign removes material.
 */
const DEFAULT_OFFSET = -1;

export const offsetFaceDraftTool = defineDraftTool<OffsetFaceDraft>({
  module: "direct-edit",
  kinds: ["offsetFace"],
  createDraft(kind, source) {
    const faces = onlySelectedFaces(source);
    const reason = refusalOfFaces(faces);
    // No mode is set, so the distance starts as a plain offset.
    return reason === null
      ? { ok: true, draft: { kind, faces, distance: DEFAULT_OFFSET, withFacets: true } }
      : { ok: false, reason };
  },
  acceptPick: acceptOffsetFacePick,
  toFeature: offsetFaceToFeature,
  meta: (draft) => ({ label: "Offset Face", shortcut: "", prompt: offsetFacePrompt(draft) }),
  badges: offsetFaceBadges,
  handles: offsetFaceHandles,
  modifiedBodyIds: bodyOfFaces,
});
