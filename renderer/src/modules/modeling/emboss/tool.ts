/*
 * Defines the tool that raises sketch profiles from a face or engraves them into it. `createDraft`
 * starts from the selection, and picks, handles and the badge then change the draft. The draft may
 * lack a face, in which case the prompt asks for one and `toFeature` gives no feature. The sign of
 * `depth` alone separates embossing from engraving, so the labels, the badge and the handle all go
 * by it.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { anyPerpendicular, vecAdd, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { EmbossFeature } from "#foundation/model/feature-kinds/modeling/emboss.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { isPlanarFaceRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import type { DraftCreation, DraftHandle, DraftSource } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";
import { selectedFaceRefs, selectedSketchProfile } from "#store/tools/selected-references.ts";

import { embossLabels } from "./words.ts";

interface EmbossDraft extends FeatureDraft, Pick<EmbossFeature, "profile" | "depth" | "rotation" | "shift"> {
  readonly kind: "emboss";
  /**
   * Null while the target still has to be clicked.
   */
  readonly face: FaceRef | null;
}

const DEFAULT_DEPTH = 1;
/**
 * Smallest amount in mm, either way, that the depth handle sets; it keeps the depth from becoming
 * 0.
 */
const MIN_DEPTH = 0.05;

const takesEmboss = ({ signature: { surface } }: FaceRef): boolean =>
  surface === "plane" || surface === "cylinder" || surface === "cone";

function createDraft(_kind: string, source: DraftSource): DraftCreation<EmbossDraft> {
  const profile = selectedSketchProfile(source);
  if (!profile) return { ok: false, reason: "Select the sketch profiles to emboss, then a face." };
  const plane = sketchFeatureById(source.features, profile.featureId)?.plane;
  // A suitable selected face wins over the one that the sketch was drawn on. A sketch on any other
  // plane leaves the face open.
  const face = selectedFaceRefs(source).find(takesEmboss) ?? (plane?.kind === "face" ? plane.face : null);
  return { ok: true, draft: { kind: "emboss", profile, face, depth: DEFAULT_DEPTH } };
}

function prompt({ face }: EmbossDraft): string {
  if (!face) return "Click the target face (planar, or a cylinder or cone to wrap around).";
  return isPlanarFaceRef(face)
    ? "Drag the arrow or type a depth and a rotation. Click a planar, cylindrical or conical face to change the target."
    : "Drag the arrow or type a depth; rotation turns it around the axis, shift moves it along. Click another face to change the target.";
}

/** From −180 up to 180. */
const wrappedDegrees = (degrees: number): number => round3(((((degrees + 180) % 360) + 360) % 360) - 180);

function handles(
  { profile, face, depth, rotation = 0, shift = 0 }: EmbossDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<EmbossDraft>[] {
  // Without a face, or without an anchor for it, there is nowhere to put the handles.
  const anchor = face && faceAnchor(evaluation, face);
  if (!anchor) return [];
  // The handles stand at the centre of the profile, or at the face's anchor point if there is no
  // outline.
  const base = profileOutline(evaluation, profile)?.center ?? anchor.point;
  // Rotation goes to one side and shift to the other, so that the two chips and the arrow don't
  // cover each other.
  const aside = vecScale(anyPerpendicular(anchor.normal), 6);
  const labels = embossLabels(depth, face);
  const shiftChip: DraftHandle<EmbossDraft> = {
    kind: "chip",
    id: "shift",
    label: labels.shift,
    unit: "mm",
    value: shift,
    at: vecSub(base, aside),
    apply: (draft, value) => withFields(draft, { shift: roundTo(value, 6) || undefined }),
  };
  return [
    {
      kind: "linear",
      id: "depth",
      label: labels.depth,
      unit: "mm",
      value: depth,
      base,
      dir: anchor.normal,
      length: HANDLE_REACH + Math.max(0, depth),
      snap: { zero: base, start: false },
      // The sign is kept and only the amount is raised: 0.01 becomes 0.05, −0.02 becomes −0.05,
      // and −1.234 stays. Exactly 0 counts as positive and gives 0.05.
      apply: (draft, value) =>
        withFields(draft, { depth: value < 0 ? Math.min(value, -MIN_DEPTH) : Math.max(value, MIN_DEPTH) }),
    },
    {
      kind: "chip",
      id: "rotation",
      label: labels.rotation,
      unit: "deg",
      value: rotation,
      at: vecAdd(base, aside),
      // 270 is stored as −90. Whole turns come out as 0 and are stored as undefined, so the step
      // has no rotation.
      apply: (draft, value) => withFields(draft, { rotation: wrappedDegrees(value) || undefined }),
    },
    ...(isPlanarFaceRef(face) ? [] : [shiftChip]),
  ];
}

export const embossTool = defineDraftTool<EmbossDraft>({
  module: "modeling",
  kinds: ["emboss"],
  createDraft,
  // Picks may come in any order and replace only their own field. A face of an unsuitable surface
  // returns the same draft, so the earlier target stays.
  acceptPick(draft, pick, evaluation) {
    if (pick.kind === "sketchProfile") {
      return withFields(draft, { profile: sketchProfileRef(pick.featureId, pick.regionKey) });
    }
    const face = pickedFaceRef(pick, evaluation);
    return face && takesEmboss(face) ? withFields(draft, { face }) : draft;
  },
  // A shift set on a round face stays in the draft when a planar one is clicked, but is left out
  // of the feature; it counts again on the next round face.
  toFeature: ({ kind, profile, face, depth, rotation, shift }, { id, name }): EmbossFeature | null =>
    face && {
      id,
      name,
      suppressed: false,
      kind,
      profile,
      face,
      depth,
      ...(rotation ? { rotation } : {}),
      ...(shift && !isPlanarFaceRef(face) ? { shift } : {}),
    },
  meta: (draft) => ({ label: draft.depth < 0 ? "Engrave" : "Emboss", shortcut: "", prompt: prompt(draft) }),
  badges: (draft) => [
    choiceBadge({
      ariaLabel: "Emboss or engrave",
      label: "Relief",
      value: draft.depth < 0 ? "engrave" : "emboss",
      labels: { emboss: "Emboss", engrave: "Engrave" },
      // Only the sign changes: a depth of 2 becomes −2 and back, and choosing the current side
      // again has no effect.
      choose: (relief, { depth }) => ({ depth: relief === "engrave" ? -Math.abs(depth) : Math.abs(depth) }),
    }),
  ],
  handles,
  // The body that changes is the one with the target face, wherever the sketch lies.
  modifiedBodyIds: ({ face }) => (face ? [face.bodyId] : []),
  picksFacesUnderSketch: () => true,
});
