/*
 * Turns one click into the next draft of a rotation. In step 0 a pick adds or removes something
 * that turns, in step 1 it sets the axis, and a world axis sets it in either step.
 * acceptRotatePick merges the field changes that targetChanges and sketchChanges work out. Where a
 * pick has no effect it hands back the same draft object, so identity tells whether anything
 * changed.
 */
import { toggleId, toggleListItem } from "#foundation/basics/values/toggle-item.ts";
import { nonEmpty, withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { isSameRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pickAxisReference, pickedEdgeRef, pickedFaceRef } from "#store/tools/picked-references.ts";

import { FACE_TURN_DEG, type RotateDraft } from "./draft.ts";
import { hasTargets, toggleSketchRegion, type RotateTargets } from "./targets.ts";

/** The kernel turns a face no further. */
const MAX_FACE_TURN_DEG = 80;

export function acceptRotatePick(draft: RotateDraft, pick: DraftPick, evaluation: EvaluationResult): RotateDraft {
  // An image still toggles as a target in step 1; other picks there are tried as an axis.
  if (pick.kind === "worldAxis" || (draft.step === 1 && pick.kind !== "image")) {
    const axis = pickAxisReference(pick, evaluation);
    return axis ? withFields(draft, { axis, step: 1 }) : draft;
  }
  const changed = withFields(draft, targetChanges(draft, pick, evaluation));
  // Taking out the last target is ignored, so a pick cannot leave the draft empty.
  if (changed === draft || !hasTargets(changed)) return draft;
  const { faces, edges, angle } = changed;
  // Checked after the merge, as adding a face can make an existing angle too large: -120 becomes
  // minus FACE_TURN_DEG, while 80 itself stays.
  const turnsTooFar = (faces ?? edges) && Math.abs(angle) > MAX_FACE_TURN_DEG;
  return turnsTooFar ? { ...changed, angle: Math.sign(angle) * FACE_TURN_DEG } : changed;
}

function targetChanges(draft: RotateDraft, pick: DraftPick, evaluation: EvaluationResult): FieldChanges<RotateTargets> {
  const { bodyIds, faces = [], edges = [], datumIds = [], imageIds = [] } = draft;
  if (pick.kind === "image") return { imageIds: nonEmpty(toggleId(imageIds, pick.featureId)) };
  if (pick.kind === "sketchProfile") return sketchChanges(draft, pick.featureId, pick.regionKey);
  if (pick.kind === "sketchLine") return sketchChanges(draft, pick.featureId);
  if (pick.kind === "datum") {
    const isEvaluated = constructionRefOf(evaluation, pick.featureId) !== null;
    return isEvaluated ? { datumIds: nonEmpty(toggleId(datumIds, pick.featureId)) } : {};
  }
  if (pick.kind === "body") {
    const bodies = toggleId(bodyIds, pick.bodyId);
    // Faces and edges of a body that now turns whole are dropped.
    const isElsewhere = ({ bodyId }: { readonly bodyId: string }): boolean => !bodies.includes(bodyId);
    return { bodyIds: bodies, faces: nonEmpty(faces.filter(isElsewhere)), edges: nonEmpty(edges.filter(isElsewhere)) };
  }
  // The body already turns whole, so its face or edge adds nothing.
  if ("bodyId" in pick && bodyIds.includes(pick.bodyId)) return {};
  const [face, edge] = [pickedFaceRef(pick, evaluation), pickedEdgeRef(pick, evaluation)];
  if (face) return { faces: nonEmpty(toggleListItem(faces, face, isSameRef)) };
  return edge ? { edges: nonEmpty(toggleListItem(edges, edge, isSameRef)) } : {};
}

/** A sketch turns as a whole or in single profiles, never both. */
function sketchChanges(
  { sketchIds = [], sketchRegions = [] }: RotateTargets,
  featureId: string,
  regionKey?: string,
): FieldChanges<RotateTargets> {
  // With the whole sketch chosen, a click on one profile falls through and takes the sketch out.
  if (regionKey !== undefined && !sketchIds.includes(featureId)) {
    return { sketchRegions: nonEmpty(toggleSketchRegion(sketchRegions, featureId, regionKey)) };
  }
  return {
    sketchIds: nonEmpty(toggleId(sketchIds, featureId)),
    sketchRegions: nonEmpty(sketchRegions.filter((entry) => entry.featureId !== featureId)),
  };
}
