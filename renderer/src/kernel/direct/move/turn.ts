/*
 * Turns a planar face, either about an axis given by the user or to match a placement.
 * movePlanarFace reduces the placement to a plain offset when the face stays parallel, and
 * otherwise to one turn about the line where the old and new planes meet, which turnPlanarFace
 * passes on as a single tilt.
 */
import { toRadians, toDegrees } from "#foundation/basics/math/angles.ts";
import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { FACE_TURN_LIMIT, type FaceRotation } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";

import type { BodyEdit } from "../body-edit.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { takeFilletsOff } from "../fillets/take-off.ts";
import { isMove } from "../move-limits.ts";
import { offsetFaces } from "../offset/offset-faces.ts";

import { applyTilts } from "./tilts.ts";

export const TURN_TOO_LARGE = `A face turns by at most ${FACE_TURN_LIMIT}°`;

/** Turns a face about a line in its plane, which is first moved by the translation. */
export function turnPlanarFace(
  edit: BodyEdit,
  index: number,
  { point, axis, angle }: FaceRotation,
  translation: Vec3,
): void {
  // The negated comparison refuses an angle that is not a number as well.
  if (!(Math.abs(angle) <= FACE_TURN_LIMIT + 1e-9)) edit.fail(TURN_TOO_LARGE);
  if (!isVec3(point) || !isVec3(axis)) edit.fail("The rotation needs a point and an axis");
  const { geom } = edit.faceAt(index);
  const normal = geom.normal ?? edit.fail("Only planar faces can be turned");
  const hinge = vecAcross(axis, normal);
  if (vecLength(hinge) < 1e-6) edit.fail("The rotation axis must lie in the face (not along its normal)");
  // The pivot is dropped onto the plane of the face as it lies now, so it need not have been given
  // exactly in it.
  const neutralPoint = vecAdd(geom.centroid, vecAcross(vecSub(vecAdd(point, translation), geom.centroid), normal));
  const pull = vecCross(normal, vecNormalize(hinge));
  applyTilts(edit, [{ index, pull, neutralPoint, angle: toRadians(-angle) }]);
}

/** Puts a planar face onto its own plane as the placement moves that. */
export async function movePlanarFace(edit: BodyEdit, key: string, placement: RigidTransform): Promise<void> {
  const { index, geom } = edit.find(key);
  const normal = geom.normal ?? edit.fail("Only planar faces can be turned");
  const turned = transformDirectionBy(placement, normal);
  // How far the new plane lies from the old centroid, along the new normal. Movement within the
  // plane does not count.
  const gap = vecDot(vecSub(transformPointBy(placement, geom.centroid), geom.centroid), turned);
  // Rounding can push the product just above 1, where the arc cosine is not a number.
  const cosine = Math.min(1, vecDot(normal, turned));
  if (cosine < -1 + 1e-9) edit.fail("The face would be turned over (by 180°); turn it by less", geom);
  if (cosine > 1 - 1e-12) return isMove(gap) ? offsetFaces(edit, [key], gap) : undefined;

  const angle = toDegrees(Math.acos(cosine));
  if (angle > FACE_TURN_LIMIT + 1e-9) edit.fail(`${TURN_TOO_LARGE} (this one by ${Math.round(angle)}°)`, geom);
  // The planes meet where the new one is reached within the old one.
  const slope = vecAcross(turned, normal);
  // The slope lies in the old plane, so the point does too. For the top of a plate 10 high, turned
  // by 10° about the x axis, the planes meet at y = -0.875.
  const point = vecAdd(geom.centroid, vecScale(slope, gap / vecDot(slope, slope)));
  const fillets = await takeFilletsOff(edit, [index]);
  const axis = vecNormalize(vecCross(normal, turned));
  // Taking fillets off can renumber the faces, hence the new lookup. The point already lies on the
  // hinge and needs no translation.
  turnPlanarFace(edit, edit.find(key).index, { point, axis, angle }, [0, 0, 0]);
  putFilletsBack(edit, fillets);
}
