/*
 * Derives a section plane from a planar face and applies it to the document state. The plane is
 * computed from the body as evaluated, then moved to where a pose shows that body, and the offset
 * is stored separately.
 */
import { vecDot, vecLength, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { rigidTransformOf, transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import { findBody, findFace, isPlanarFaceAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { SectionPlane } from "#foundation/viewing/section/section-plane.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";
import { sceneBodyTransforms } from "#view/scene/bodies/placed-bounds.ts";

type SelectedFace = Extract<SelectionItem, { readonly kind: "face" }>;

/** Null unless one planar face is all that is selected. */
export function selectedPlanarFace({ selection, evaluation }: DocumentState): SelectedFace | null {
  // A second selected item of whatever kind gives null, even if the first is a planar face.
  const [item, ...others] = selection;
  if (item?.kind !== "face" || others.length > 0) return null;
  return isPlanarFaceAt(evaluation, item.bodyId, item.faceKey) ? item : null;
}

/** Parallel to the face, half way through the body. */
export function sectionPlaneAtFace(
  body: Pick<ResultBody, "min" | "max">,
  { normal, centroid }: Pick<ResultFace, "normal" | "centroid">,
  label: string,
): { readonly plane: SectionPlane; readonly offset: number } | null {
  // A normal of almost no length has no usable direction, and normalizing it would divide by about
  // zero.
  if (!normal || vecLength(normal) <= 1e-9) return null;
  const direction = vecNormalize(normal);
  // Measures how far the body's box reaches behind the face, as a signed distance along the
  // normal. For a top face at z = 10 of a box from z = 0 to 10, the corners give 0 and -10, so the
  // offset is -5, half way in. The 0 in Math.min keeps the offset from becoming positive, which
  // would move the plane out of the body.
  const deepest = Math.min(0, ...boxCorners(body).map((corner) => vecDot(vecSub(corner, centroid), direction)));
  return { plane: { normal: direction, origin: centroid, label }, offset: deepest / 2 };
}

/** Cuts the model open at the face; false when there is no such face any more, or none with a direction. */
export function sectionAtFace(state: DocumentState, bodyId: string, faceKey: string): boolean {
  const body = findBody(state.evaluation, bodyId);
  const face = body && findFace(body, faceKey);
  const label = body ? `Face of ${bodyDisplayName(body, itemsStore.getState())}` : "";
  // Passes on undefined when the body or face is missing, so the one test below covers that as
  // well as a face without a direction.
  const section = face && sectionPlaneAtFace(body, face, label);
  if (!section) return false;
  if (!state.viewState.sectionEnabled) state.setSectionEnabled(true);
  // Only the plane is moved to the shown place. The offset holds as it is, because a rigid
  // transform keeps distances along the normal.
  state.setSectionPlane(whereShown(state, bodyId, section.plane));
  state.setSectionOffset(section.offset);
  return true;
}

/** A pose may show the body elsewhere than the document has it. */
function whereShown(state: DocumentState, bodyId: string, plane: SectionPlane): SectionPlane {
  // No matrix means the body is shown where it was evaluated, so the plane is returned unchanged.
  const matrix = sceneBodyTransforms(state)?.get(bodyId);
  if (!matrix) return plane;
  // The normal is transformed as a direction and the origin as a point, so that a shift moves the
  // plane without tilting it.
  const transform = rigidTransformOf([...matrix]);
  return {
    ...plane,
    normal: transformDirectionBy(transform, plane.normal),
    origin: transformPointBy(transform, plane.origin),
  };
}
