/*
 * Removes faces from one body and lists the finished step in the history. The selection becomes a
 * draft list, a click adds a face or takes one away, and the list goes into the feature as it is.
 * The shared face helpers keep the rules: faces of one body only, and no start on a selection that
 * holds anything else.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { DeleteFaceFeature } from "#foundation/model/feature-kinds/direct-edit/delete-face.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";

import { bodyOfFaces, onlySelectedFaces, refusalOfFaces, toggleFaceRef } from "./face-list.ts";

type DeleteFaceDraft = Pick<DeleteFaceFeature, "kind" | "faces">;

export const deleteFaceDraftTool = defineDraftTool<DeleteFaceDraft>({
  module: "direct-edit",
  kinds: ["deleteFace"],
  createDraft(kind, source) {
    const faces = onlySelectedFaces(source);
    const reason = refusalOfFaces(faces);
    return reason === null ? { ok: true, draft: { kind, faces } } : { ok: false, reason };
  },
  acceptPick(draft, pick, evaluation) {
    const face = pickedFaceRef(pick, evaluation);
    return face ? withFields(draft, { faces: toggleFaceRef(draft.faces, face) }) : draft;
  },
  // The last face can't be clicked away, so the list is never empty here and a draft always gives
  // a feature.
  toFeature: (draft, identity): DeleteFaceFeature => ({ ...identity, suppressed: false, ...draft }),
  meta: ({ faces }) => ({
    label: "Delete Face",
    shortcut: "",
    prompt: `Removes ${countText(faces.length, "face")} and heals the body. Click faces to add or remove.`,
  }),
  modifiedBodyIds: bodyOfFaces,
});

export const deleteFaceRows = ({ faces }: DeleteFaceFeature): readonly StepRow[] => [
  { note: `${countText(faces.length, "face")} removed` },
];
