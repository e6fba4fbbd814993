/*
 * Turns a click in the view into the next mirror draft. The tests in changesBy run in a fixed
 * order and the first that fits wins: sketch profile, straight line as axis, face as target,
 * plane, and last the body itself. The result is merged into the draft and kept only if something
 * is left to mirror.
 */
import { toggleId, toggleListItem } from "#foundation/basics/values/toggle-item.ts";
import { nonEmpty, withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { isSameRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickAxisReference, pickPlaneReference } from "#store/tools/picked-references.ts";

import { hasObjects, type MirrorDraft } from "./draft.ts";

export function acceptMirrorPick(draft: MirrorDraft, pick: DraftPick, evaluation: EvaluationResult): MirrorDraft {
  const changed = withFields(draft, changesBy(draft, pick, evaluation));
  return hasObjects(changed) ? changed : draft;
}

function changesBy(
  { bodyIds, sketchIds = [], faces = [], facePicks }: MirrorDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
): FieldChanges<MirrorDraft> {
  if (pick.kind === "sketchProfile") return { sketchIds: nonEmpty(toggleId(sketchIds, pick.featureId)) };
  const axis = pickAxisReference(pick, evaluation, ({ curve }) => curve === "line");
  if (axis) return { axis };
  const plane = pickPlaneReference(pick, evaluation);
  const face = plane?.kind === "face" ? plane.face : null;
  if (face && facePicks === "target") return { faces: nonEmpty(toggleListItem(faces, face, isSameRef)) };
  // With bodyIds ["a"], a face of "b" becomes the plane and the axis goes, while a face of "a"
  // falls through and takes "a" out.
  if (plane && !(face && bodyIds.includes(face.bodyId))) return { plane, axis: undefined };
  return "bodyId" in pick ? { bodyIds: toggleId(bodyIds, pick.bodyId) } : {};
}
