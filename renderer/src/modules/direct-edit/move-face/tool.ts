/*
 * Defines the tool that moves or turns one face. A draft starts from a single selected face with
 * no movement, a click can swap that face for another on the same body, and the handles change the
 * draft until toFeature can make a step of it.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { MoveFaceFeature } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";

import { onlySelectedFaces } from "../face-list.ts";
import { isNoMove, NO_MOVE } from "../move-handles.ts";

import { moveFaceHandles, type MoveFaceDraft } from "./handles.ts";

export const moveFaceDraftTool = defineDraftTool<MoveFaceDraft>({
  module: "direct-edit",
  kinds: ["moveFace"],
  createDraft(kind, source) {
    // Two or more selected items leave face undefined, so the draft is refused even if just one of
    // them is a face.
    const [face] = source.selection.length === 1 ? onlySelectedFaces(source) : [];
    return face
      ? { ok: true, draft: { kind, face, vector: NO_MOVE, withHoles: true, withFacets: true } }
      : { ok: false, reason: "Select one face to move." };
  },
  acceptPick(draft, pick, evaluation) {
    const face = pickedFaceRef(pick, evaluation);
    // The vector starts over for the new face; a pick without a face or on another body changes
    // nothing.
    return face?.bodyId === draft.face.bodyId ? withFields(draft, { face, vector: NO_MOVE }) : draft;
  },
  // Null while there is neither a shift nor a turn, so no step without effect is made.
  toFeature: (draft, identity): MoveFaceFeature | null =>
    isNoMove(draft.vector) && !draft.rotation ? null : { ...identity, suppressed: false, ...draft },
  meta: ({ face: { signature } }) => ({
    label: "Move Face",
    shortcut: "M",
    prompt:
      signature.surface === "cylinder" || signature.surface === "cone"
        ? "Drag an arrow or type a value: a hole, boss or countersink moves with its round faces, a fillet with its edge."
        : "Drag an arrow or an arc, or type a value: the face moves or turns, its neighbours follow.",
  }),
  handles: moveFaceHandles,
  modifiedBodyIds: ({ face }) => [face.bodyId],
  ghostsModifiedBodies: () => true,
});
