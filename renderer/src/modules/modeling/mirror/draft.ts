/*
 * Starts a mirror from the selection and turns the draft into its step. The selection has to be
 * divided into the mirror and the objects, and the mirror is settled first, because a flat face
 * can be either.
 */
import { nonEmpty, withFields } from "#foundation/basics/values/with-fields.ts";
import { bodiesBounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { MirrorFeature } from "#foundation/model/feature-kinds/modeling/mirror.ts";
import { isPlanarFaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import {
  selectedConstructionAxis,
  selectedConstructionPlane,
  selectedEdgeRefs,
  selectedFaceRefs,
  selectedProfileSketchIds,
  selectedWholeBodyIds,
  selectedWorldAxis,
} from "#store/tools/selected-references.ts";

import { worldPlaneThrough } from "../axes-and-planes/plane-controls.ts";

export interface MirrorDraft
  extends FeatureDraft, Pick<MirrorFeature, "bodyIds" | "plane" | "keepOriginal" | "sketchIds" | "faces" | "axis"> {
  readonly kind: "mirror";
  /** What a clicked flat face becomes; the plane when absent. */
  readonly facePicks?: "plane" | "target";
}

export const hasObjects = ({ bodyIds, sketchIds = [], faces = [] }: MirrorDraft): boolean =>
  bodyIds.length + sketchIds.length + faces.length > 0;

export function createMirrorDraft(source: DraftSource): DraftCreation<MirrorDraft> {
  const bodyIds = selectedWholeBodyIds(source);
  // Only a straight edge can serve as the line of a half turn, and the first one selected is
  // taken.
  const edge = selectedEdgeRefs(source).find(({ signature }) => signature.curve === "line");
  const axis =
    selectedConstructionAxis(source) ?? (edge ? ({ kind: "edge", edge } as const) : selectedWorldAxis(source));
  const datum = selectedConstructionPlane(source);
  // Two flat faces with a construction plane are both objects. Without a plane or axis the first
  // becomes the mirror and the second isn't used.
  const flatFaces = selectedFaceRefs(source).filter(isPlanarFaceRef);
  // Faces are mirrored only when something else is the mirror.
  const [faces, face] = datum || axis ? [flatFaces, undefined] : [[], flatFaces[0]];
  // A plane is set in every case, even beside an axis. With neither a construction plane nor a
  // face it is the YZ plane through the upper corner of the bodies' bounds: for bodies that reach
  // x = 30 it lies at x = 30, at their side.
  const plane: PlaneRef =
    datum ?? (face ? { kind: "face", face } : worldPlaneThrough("YZ", bodiesBounds(source.evaluation, bodyIds)?.max));
  const draft = withFields<MirrorDraft>(
    { kind: "mirror", bodyIds, plane, keepOriginal: true },
    { sketchIds: nonEmpty(selectedProfileSketchIds(source)), faces: nonEmpty(faces), axis: axis ?? undefined },
  );
  // Tested after the division, since a flat face selected alone has become the mirror and leaves
  // nothing to reflect.
  return hasObjects(draft)
    ? { ok: true, draft }
    : { ok: false, reason: "Select the bodies, sketches or faces to mirror." };
}

export function mirrorStep(draft: MirrorDraft, identity: StepIdentity): MirrorFeature {
  // How clicks on faces are read matters only while editing, so it is taken out here; the other
  // fields go into the step as they are.
  const { facePicks: _facePicks, ...fields } = draft;
  return { ...identity, suppressed: false, ...fields };
}
