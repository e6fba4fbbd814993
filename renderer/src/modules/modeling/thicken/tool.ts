/*
 * Defines the thicken tool, which makes a solid from faces of one body or from a sketch profile.
 * The selection gives the first draft; clicks then change its source, while the handle and badges
 * change thickness, direction and operation, and `toFeature` turns the draft into a step. The
 * source is one kind or the other, so picking the other kind replaces it. The rule that all faces
 * share a body is kept both at the start and on each click, and other code here relies on it by
 * asking only the first face for the body.
 */
import { vecNegate } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import {
  THICKEN_OPERATIONS,
  type ThickenFeature,
  type ThickenSource,
} from "#foundation/model/feature-kinds/modeling/thicken.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import {
  operationBadge,
  operationFields,
  operationTargets,
  type OperationDraft,
} from "#store/tools/draft-operation.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftCreation, DraftHandle, DraftSource } from "#store/tools/draft-tool.ts";
import { defineDraftTool } from "#store/tools/draft-tools.ts";
import { HANDLE_REACH, positiveSize } from "#store/tools/handle-sizes.ts";
import { pickedFaceRef } from "#store/tools/picked-references.ts";
import { selectedFaceRefs, selectedSketchProfile } from "#store/tools/selected-references.ts";

interface ThickenDraft extends OperationDraft, Pick<ThickenFeature, "source" | "thickness" | "direction"> {
  readonly kind: "thicken";
  readonly operation: ThickenFeature["operation"];
}

const DEFAULT_THICKNESS = 2;
/**
 * Lower limit for the thickness, in the millimetres of the handle; both its snapping and its
 * `apply` use it.
 */
const MIN_THICKNESS = 0.01;

export const THICKEN_DIRECTION_LABELS = { outside: "Outside", inside: "Inside", both: "Both sides" } as const;

/**
 * A profile counts as having no faces, so callers can go through the list without asking for the
 * kind of source.
 */
const facesOf = (source: ThickenSource): readonly FaceRef[] => (source.kind === "faces" ? source.faces : []);

/**
 * Both kinds of source start with the same values: 2 thick, outside, as a new body.
 */
const started = (source: ThickenSource): DraftCreation<ThickenDraft> => ({
  ok: true,
  draft: { kind: "thicken", source, thickness: DEFAULT_THICKNESS, direction: "outside", operation: "new" },
});

function createDraft(_kind: string, state: DraftSource): DraftCreation<ThickenDraft> {
  const faces = selectedFaceRefs(state);
  // Comparing with the first face is enough to find a second body. With nothing selected, `some`
  // is false and the sketch profile gets its turn below.
  if (faces.some(({ bodyId }) => bodyId !== faces[0]?.bodyId)) {
    return { ok: false, reason: "All faces must belong to one body." };
  }
  // Faces go before a profile: when both are selected, the profile is not looked at.
  if (faces.length > 0) return started({ kind: "faces", faces });
  const profile = selectedSketchProfile(state);
  return profile
    ? started({ kind: "profile", profile })
    : { ok: false, reason: "Select faces or a sketch profile to thicken." };
}

function acceptPick(draft: ThickenDraft, pick: DraftPick, evaluation: EvaluationResult): ThickenDraft {
  if (pick.kind === "sketchProfile") {
    // The whole source is replaced, so faces picked before are dropped, while thickness, direction
    // and operation stay.
    return withFields(draft, {
      source: { kind: "profile", profile: sketchProfileRef(pick.featureId, pick.regionKey) },
    });
  }
  const face = pickedFaceRef(pick, evaluation);
  const faces = facesOf(draft.source);
  // A face of another body leaves the draft untouched. When the source is a profile the list is
  // empty, so a face of any body passes and takes the profile's place.
  if (!face || faces.some(({ bodyId }) => bodyId !== face.bodyId)) return draft;
  // Clicking a listed face takes it out and clicking another adds it, but the last one stays, so a
  // source of faces isn't emptied by clicks.
  return withFields(draft, { source: { kind: "faces", faces: toggleKeepingOne(faces, face, isSameRef) } });
}

/**
 * The point and normal that the arrow starts from: those of the first face, or the centre of the
 * profile's outline. It is null when the geometry isn't found, and then no handle is shown.
 */
function anchorOf(source: ThickenSource, evaluation: EvaluationResult): PointAndNormal | null {
  if (source.kind === "faces") return source.faces[0] ? faceAnchor(evaluation, source.faces[0]) : null;
  const outline = profileOutline(evaluation, source.profile);
  return outline && { point: outline.center, normal: outline.normal };
}

function handles(
  { source, thickness, direction }: ThickenDraft,
  evaluation: EvaluationResult,
): readonly DraftHandle<ThickenDraft>[] {
  const anchor = anchorOf(source, evaluation);
  if (!anchor) return [];
  // The arrow points against the normal only for "inside"; "both" has one arrow along the normal
  // too. Its length grows with the value, so at a thickness of 2 it is `HANDLE_REACH` + 2.
  return [
    {
      kind: "linear",
      id: "thickness",
      label: "Thickness",
      unit: "mm",
      value: thickness,
      base: anchor.point,
      dir: direction === "inside" ? vecNegate(anchor.normal) : anchor.normal,
      length: HANDLE_REACH + thickness,
      snap: { zero: anchor.point, start: false, min: MIN_THICKNESS },
      // `apply` works on the draft it is given, not on the one the handle was built from, so other
      // changes made since aren't undone.
      apply: (draft, value) => withFields(draft, { thickness: positiveSize(value, MIN_THICKNESS) }),
    },
  ];
}

export const thickenTool = defineDraftTool<ThickenDraft>({
  module: "modeling",
  kinds: ["thicken"],
  createDraft,
  acceptPick,
  // Source, thickness and direction are copied as they are; what the operation adds, such as a
  // target body, comes from `operationFields`. A new body has no `targetBodyId` on its step.
  toFeature(draft, { id, name }) {
    const { kind, source, thickness, direction } = draft;
    return { id, name, suppressed: false, kind, source, thickness, direction, ...operationFields(draft) };
  },
  meta: ({ source }) => ({
    label: "Thicken",
    shortcut: "",
    prompt:
      source.kind === "faces"
        ? `${countText(source.faces.length, "face")}. Drag the arrow or type a thickness; click faces to add or remove.`
        : "Drag the arrow or type a thickness. Click faces to thicken body faces instead.",
  }),
  // The body of the first face goes to the operation badge, so that choosing a cut works on the
  // body the faces belong to and not on the last one. For a profile it is undefined.
  badges: (draft) => [
    choiceBadge({
      ariaLabel: "Thicken direction",
      label: "Direction",
      value: draft.direction,
      labels: THICKEN_DIRECTION_LABELS,
      choose: (direction) => ({ direction }),
    }),
    operationBadge(draft, THICKEN_OPERATIONS, facesOf(draft.source)[0]?.bodyId),
  ],
  handles,
  modifiedBodyIds: operationTargets,
});
