/*
 * Defines the tool that replaces faces of one body with the surface of another face. The draft
 * holds the faces, the target and the step that says which of the two a click changes. Prompt,
 * badge and guide plane are worked out from that draft, and a feature comes out once there is a
 * target.
 */
import { footOnPlane, vecDistance, vecMidpoint } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ReplaceFaceFeature } from "#foundation/model/feature-kinds/direct-edit/replace-face.ts";
import { isPlanarFaceRef, isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftBadge, DraftGuides } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { guideSquare } from "#store/tools/guide-square.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";
import { twoSteps } from "#store/tools/two-steps.ts";

import { areOfOneBody, bodyOfFaces, onlySelectedFaces, toggleFaceRef } from "../face-list.ts";

import { ONE_BODY_ONLY } from "./pick-plan.ts";

type ReplaceFaceDraft = Pick<ReplaceFaceFeature, "kind" | "faces" | "flip"> & {
  /**
   * Null until a replacing face is chosen; toFeature gives no step before that.
   */
  readonly target: FaceRef | null;
  /** Clicks choose the faces in step 0, the target in step 1. */
  readonly step: 0 | 1;
};

export const replaceFaceDraftTool = defineDraftTool<ReplaceFaceDraft>({
  module: "direct-edit",
  kinds: ["replaceFace"],
  createDraft(kind, source) {
    const selected = onlySelectedFaces(source);
    if (selected.length === 0) return { ok: false, reason: "Select the faces to replace, then the replacing face." };
    // The last selected face becomes the target: A, B, C gives faces A and B with target C. A lone
    // face stays in the list, and the target is null.
    const faces = selected.slice(0, Math.max(1, selected.length - 1));
    // Only the faces to replace are tested, so the target may lie on another body.
    if (!areOfOneBody(faces)) return { ok: false, reason: ONE_BODY_ONLY };
    // Starts in step 1, so the next click sets or changes the target.
    return { ok: true, draft: { kind, faces, target: selected[faces.length] ?? null, step: 1 } };
  },
  acceptPick(draft, pick, evaluation) {
    const { faces, target, step } = draft;
    const face = pickedFaceRef(pick, evaluation);
    if (!face) return draft;
    // A face can't be replaced by itself: this step ignores faces already in the list, and the
    // line for step 0 ignores the target.
    if (step === 1) return faces.some((held) => isSameRef(held, face)) ? draft : withFields(draft, { target: face });
    if (target && isSameRef(target, face)) return draft;
    return withFields(draft, { faces: toggleFaceRef(faces, face) });
  },
  toFeature({ kind, faces, target, flip }, identity): ReplaceFaceFeature | null {
    if (!target) return null;
    // A flip chosen for a curved target can outlast a change to a planar one, so it is dropped
    // here. The draft's step isn't stored either.
    const isFlipped = flip === true && !isPlanarFaceRef(target);
    return { ...identity, suppressed: false, kind, faces, target, ...(isFlipped && { flip: true }), follow: true };
  },
  meta: (draft) => ({ label: "Replace Face", shortcut: "", prompt: promptOf(draft) }),
  steps: twoSteps("Faces to replace", "Replacing face"),
  // The same planar test as in toFeature, so the badge shows only where a flip would be stored.
  badges: ({ target, flip }) => (target && !isPlanarFaceRef(target) ? [alignmentBadge(flip === true)] : []),
  guides: (draft, evaluation) => ({ lines: [], planes: targetSquare(draft, evaluation) }),
  modifiedBodyIds: bodyOfFaces,
});

function promptOf({ step, faces, target }: ReplaceFaceDraft): string {
  if (step === 0) return `Click the faces to replace (${countText(faces.length, "face")}), then Next.`;
  return target
    ? "The faces extend or trim to the replacing face. Click another face to replace with it."
    : "Click the replacing face.";
}

const alignmentBadge = (isFlipped: boolean): DraftBadge<ReplaceFaceDraft> =>
  choiceBadge<ReplaceFaceDraft, "near" | "far">({
    ariaLabel: "Alignment",
    value: isFlipped ? "far" : "near",
    labels: { near: "Near side", far: "Far side" },
    // Near clears the field instead of storing false.
    choose: (side) => ({ flip: side === "far" || undefined }),
  });

/** The plane of a flat target, where it meets the edited body. */
function targetSquare({ faces, target }: ReplaceFaceDraft, evaluation: EvaluationResult): DraftGuides["planes"] {
  // A target whose signature has no normal gets no guide plane.
  if (!target?.signature.normal) return [];
  const { normal, centroid } = target.signature;
  const body = faces[0] && findBody(evaluation, faces[0].bodyId);
  // Without a body to measure, such as with an empty face list, a square of fixed size sits at the
  // target's centroid.
  if (!body) return [guideSquare(centroid, normal, 20)];
  // The middle of the body's box is dropped onto the target's plane, so the guide appears by the
  // edited body even when the target is far off to the side.
  const centre = footOnPlane(vecMidpoint(body.min, body.max), centroid, normal);
  // A box of 30 × 40 × 120 has a diagonal of 130 and gives 78; a diagonal of 10 would give 6 and
  // is raised to 10.
  return [guideSquare(centre, normal, Math.max(10, 0.6 * vecDistance(body.min, body.max)))];
}
