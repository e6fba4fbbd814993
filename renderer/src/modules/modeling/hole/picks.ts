/*
 * Turns clicks into a changed hole draft: one can remove a hole, add one, take over the centres of
 * a sketch or start again on another face. The clicks on empty space and on a handle are recast as
 * picks of the draft's own face and end in acceptHolePick. Removal is tried first there, by
 * distance in the face's plane. A click that has no effect returns the same draft object.
 */
import { vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt, findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { pointOnFace } from "#foundation/model/evaluation/point-on-face.ts";
import { sketchHoleCentres } from "#foundation/model/feature-kinds/modeling/holes/hole-centres.ts";
import { isPlanarFaceRef, isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";

import { holeOuterDiameter, holePlane, type HoleDraft } from "./draft.ts";
import { holePlacementPoint, pointPlacement } from "./placements.ts";

/** So that the smallest holes can be hit too, in millimetres. */
const HOLE_REMOVE_RADIUS = 1.5;
/** By how much a placement may miss the point that it was made for, in millimetres. */
const ROUNDING = 1e-3;

const rayPlaneHit = ({ origin, direction }: Ray, { point, normal }: PointAndNormal): Vec3 | null =>
  intersectRayPlane(origin, direction, point, normal);

export function acceptHolePick(
  draft: HoleDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): HoleDraft {
  const clicked = clickedHole(draft, pick, evaluation, features);
  // Tested before the kind of pick matters, since a sketch, an axis or the preview's own wall may
  // be what was hit. A lone hole is kept.
  if (clicked >= 0 && draft.placements.length > 1)
    return { ...draft, placements: draft.placements.toSpliced(clicked, 1) };
  if (pick.kind === "sketchProfile") {
    const sketch = sketchFeatureById(features, pick.featureId);
    const placements = sketch ? sketchHoleCentres(sketch) : [];
    return placements.length > 0 ? withFields(draft, { placements }) : draft;
  }
  // A hole found here is the only one; going on would drill a second beside its centre.
  if (pick.kind !== "face" || clicked >= 0) return draft;
  const clickedFace = faceRefAt(evaluation, pick.bodyId, pick.faceKey);
  // Keeps the draft's own object for the same face, because the comparison by identity below tells
  // a new face from the old one. Without this, another click on the face could drop the holes
  // already placed.
  const face = clickedFace && isSameRef(clickedFace, draft.face) ? draft.face : clickedFace;
  const plane = face && isPlanarFaceRef(face) && holePlane(evaluation, face);
  if (!plane) return draft;
  const hole = pointPlacement(plane.frame, (pick.ray && rayPlaneHit(pick.ray, plane)) ?? pick.point ?? plane.point, 3);
  // The old placements were made for another face, so only the new hole is taken along.
  if (face !== draft.face) return { ...draft, face, placements: [hole] };
  const centres = draft.placements.map((placement) => holePlacementPoint(evaluation, features, plane.frame, placement));
  // A lone starting hole in an opening would cut nothing there, so the first real click replaces
  // it. With two or more holes nothing is dropped.
  const isKept = centres.length > 1 || !isMiddleBesideFace(centres[0], plane.point, face, evaluation);
  return { ...draft, placements: [...(isKept ? draft.placements : []), hole] };
}

/** The tool begins in the middle of the face, where there is none of it when it goes around a boss or an opening. */
function isMiddleBesideFace(
  centre: Vec3 | null | undefined,
  middle: Vec3,
  { bodyId, key }: FaceRef,
  evaluation: EvaluationResult,
): boolean {
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, key);
  // The distance allows for the rounding of the placement's coordinates. If the centre or the face
  // can't be found, the hole counts as a real one and stays.
  return Boolean(centre && face && vecDistance(centre, middle) < ROUNDING && !pointOnFace(body, face, middle));
}

/** The face's plane goes on beside the model. */
export function acceptHoleEmptyClick(
  draft: HoleDraft,
  ray: Ray,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): HoleDraft {
  const { bodyId, key: faceKey } = draft.face;
  const plane = holePlane(evaluation, draft.face);
  // A ray that misses the plane must stop here, as acceptHolePick would fall back to the plane's
  // own point and drill there.
  if (!plane || !rayPlaneHit(ray, plane)) return draft;
  return acceptHolePick(draft, { kind: "face", bodyId, faceKey, ray }, evaluation, features);
}

/** The arrow of the depth stands in the first hole, and beside that a click on it means the arrow. */
export function acceptHoleHandleClick(
  draft: HoleDraft,
  ray: Ray,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): HoleDraft {
  const { bodyId, key: faceKey } = draft.face;
  const pick = { kind: "face", bodyId, faceKey, ray } as const;
  // Checked beforehand because acceptHolePick would add a hole where it finds none.
  const isOnHole = clickedHole(draft, pick, evaluation, features) >= 0;
  return isOnHole ? acceptHolePick(draft, pick, evaluation, features) : draft;
}

/** The index of the hole under the pointer, whatever shows through it; −1 for none. */
function clickedHole(
  draft: HoleDraft,
  pick: DraftPick,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): number {
  const plane = holePlane(evaluation, draft.face);
  const point = plane && pointOnHolePlane(draft, pick, plane);
  if (!point) return -1;
  // A 1.6 mm hole alone would reach only 0.8 mm; the minimum makes that 1.5.
  const reach = Math.max(HOLE_REMOVE_RADIUS, holeOuterDiameter(draft) / 2);
  return draft.placements.findIndex((placement) => {
    const centre = holePlacementPoint(evaluation, features, plane.frame, placement);
    return centre !== null && vecDistance(centre, point) < reach;
  });
}

function pointOnHolePlane({ face }: HoleDraft, pick: DraftPick, plane: PointAndNormal): Vec3 | null {
  const isOwnFace = pick.kind === "face" && pick.bodyId === face.bodyId;
  if (!pick.ray) return isOwnFace ? (pick.point ?? null) : null;
  const point = rayPlaneHit(pick.ray, plane);
  if (!point || isOwnFace || pick.kind !== "face" || !pick.point) return point;
  // Positive when the plane lies behind the point that was hit. With a ray straight down and the
  // plane at z = 10, a hit at z = 32 gives 22, so the hole is covered; a hit at z = −15 gives −25,
  // so the hole is in front.
  const isCoveredByOtherBody = vecDot(vecSub(point, pick.point), pick.ray.direction) > 1e-6;
  return isCoveredByOtherBody ? null : point;
}
