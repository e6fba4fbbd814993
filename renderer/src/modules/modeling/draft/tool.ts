/*
 * Defines the interactive tool that tilts side faces of one body about a neutral plane.
 * createDraft turns the selection into a draft, or into a reason why it can't. From then on clicks
 * pass through acceptPick, a typed angle through the chip and the pull direction through the
 * badge, each leading to a changed draft. toFeature writes that draft as a step.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { faceRefAt, findBody } from "#foundation/model/evaluation/find-topology.ts";
import { MAX_DRAFT_ANGLE, type DraftFeature } from "#foundation/model/feature-kinds/modeling/draft.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftGuides, DraftHandle, DraftSource } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { selectedFaceRefs } from "#store/tools/selected-references.ts";

import { NO_GUIDES } from "../axes-and-planes/about-axis.ts";
import { itemsBox } from "../axes-and-planes/items-box.ts";
import { planeGuide } from "../axes-and-planes/plane-controls.ts";

interface DraftAngleDraft extends FeatureDraft, Pick<DraftFeature, "faces" | "neutral" | "angle" | "flip"> {
  readonly kind: "draft";
  /** All faces are its own. */
  readonly bodyId: string;
}

const DEFAULT_ANGLE = 3;
/**
 * The least tilt in either direction, so a typed 0 can't produce a step that changes nothing.
 */
const MIN_ANGLE = 0.1;

/** Such a face has no line to tilt about. */
const liesAcross = ({ signature: { normal } }: FaceRef, pull: Vec3): boolean =>
  normal !== null && Math.abs(vecDot(normal, pull)) > 1 - 1e-6;

function createDraft(_kind: string, source: DraftSource): DraftCreation<DraftAngleDraft> {
  const selected = selectedFaceRefs(source);
  const bodyId = selected[0]?.bodyId;
  if (bodyId === undefined) return { ok: false, reason: "Select the side faces to draft." };
  // Checked before any face is dropped, so even a top face of another body refuses the whole
  // selection.
  if (selected.some((face) => face.bodyId !== bodyId))
    return { ok: false, reason: "All faces must belong to one body." };
  // The first neutral plane is XY, so the pull runs along Z and faces square to it fall away. Top
  // and right selected together leave the right one. Faces without a single normal stay.
  const faces = selected.filter((face) => !liesAcross(face, [0, 0, 1]));
  if (faces.length === 0) return { ok: false, reason: "Select side faces (not the top or bottom) to draft." };
  // The plane starts at the lowest point of the body, so the faces keep their place there and tilt
  // from the bottom up. A block from 5 to 15 gives an offset of 5.
  const offset = round3(findBody(source.evaluation, bodyId)?.min[2] ?? 0);
  const neutral = { kind: "plane", plane: "XY", offset } as const;
  return { ok: true, draft: { kind: "draft", bodyId, faces, neutral, angle: DEFAULT_ANGLE, flip: false } };
}

/**
 * A pick that can't be used returns the very same draft object, which shows that nothing has
 * changed.
 */
function acceptPick(draft: DraftAngleDraft, pick: DraftPick, evaluation: EvaluationResult): DraftAngleDraft {
  if (pick.kind === "datum") {
    const neutral = constructionRefOf(evaluation, pick.featureId);
    // Only a construction feature with a frame can serve as a plane; others leave the draft alone.
    return neutral && "frame" in neutral ? withFields(draft, { neutral }) : draft;
  }
  const face = pick.kind === "face" ? faceRefAt(evaluation, pick.bodyId, pick.faceKey) : null;
  // Also covers picks that aren't faces: null has no body id, so it never matches that of the
  // draft.
  if (face?.bodyId !== draft.bodyId) return draft;
  // Taken from the current neutral plane, not from Z. Once a slanted plane is set, the same face
  // may be judged differently.
  const pull = planePointNormal(draft.neutral, evaluation)?.normal;
  // A face square to the pull can't be tilted, so a click on it makes it the neutral plane. Any
  // other face is added or removed, but the last one stays.
  return pull && liesAcross(face, pull)
    ? withFields(draft, { neutral: { kind: "face", face } })
    : withFields(draft, { faces: toggleKeepingOne(draft.faces, face, isSameRef) });
}

function handles(
  { faces: [first], angle }: DraftAngleDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<DraftAngleDraft>[] {
  // The chip floats 6 off the first face along its normal. Without a place on that face there is
  // no handle.
  const anchor = first && faceAnchor(evaluation, first);
  if (!anchor) return [];
  return [
    {
      kind: "chip",
      id: "angle",
      label: "Draft angle",
      unit: "deg",
      value: angle,
      at: vecAdd(anchor.point, vecScale(anchor.normal, 6)),
      // The sign is split off so that the limits apply to the size alone: 60 becomes 45, -0.05
      // becomes -0.1 and 0 becomes 0.1.
      apply: (draft, value) =>
        withFields(draft, { angle: (value < 0 ? -1 : 1) * clamp(Math.abs(value), MIN_ANGLE, MAX_DRAFT_ANGLE) }),
    },
  ];
}

/** Faces and construction planes can be seen anyway. */
function guides({ bodyId, neutral }: DraftAngleDraft, evaluation: EvaluationResult): DraftGuides {
  return neutral.kind === "plane"
    ? planeGuide(neutral, itemsBox(evaluation, { bodyIds: [bodyId] }), evaluation)
    : NO_GUIDES;
}

export const draftAngleTool = defineDraftTool<DraftAngleDraft>({
  module: "modeling",
  kinds: ["draft"],
  createDraft,
  acceptPick,
  // The body id stays behind, because each face reference carries it already.
  toFeature: ({ kind, faces, neutral, angle, flip }, { id, name }): DraftFeature => ({
    id,
    name,
    suppressed: false,
    kind,
    faces,
    neutral,
    angle,
    flip,
  }),
  meta: ({ faces }) => ({
    label: "Draft",
    shortcut: "",
    prompt: `${countText(faces.length, "face")}. Type an angle; click faces to add or remove, a flat face to set the neutral plane.`,
  }),
  badges: ({ flip }) => [
    choiceBadge({
      ariaLabel: "Pull direction",
      label: "Narrows",
      value: flip ? "flip" : "normal",
      labels: { normal: "Away from neutral", flip: "Towards it" },
      choose: (pull) => ({ flip: pull === "flip" }),
    }),
  ],
  handles,
  guides,
  // One body is enough, since both createDraft and acceptPick keep out faces of others.
  modifiedBodyIds: ({ bodyId }) => [bodyId],
});
