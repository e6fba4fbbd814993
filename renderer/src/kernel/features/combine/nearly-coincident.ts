import { vecCross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FaceRecord } from "#kernel/naming/face-record.ts";

/** Up to here, in radians and millimetres, faces may lie so close that the library takes them for one, or not. */
const NEAR_ANGLE = 1e-3;
const NEAR_DISTANCE = 0.01;
/** Up to here they lie on each other as they should. */
const SAME_ANGLE = 1e-10;
const SAME_DISTANCE = 1e-8;

/**
 * Whether faces of two shapes lie almost, but not quite, on each other. Booleans of such shapes often go wrong without a
 * word.
 */
export function haveNearlyCoincidentFaces(a: readonly FaceRecord[], b: readonly FaceRecord[]): boolean {
  return a.some((first) => b.some((second) => areNearlyCoincident(first, second)));
}

function areNearlyCoincident({ id: a, centroid }: FaceRecord, { id: b }: FaceRecord): boolean {
  if (a.type === "plane" && b.type === "plane") {
    return isAlmost(a.normal, b.normal, Math.abs(vecDot(b.normal, centroid) - b.offset));
  }
  if (a.type !== "cylinder" || b.type !== "cylinder") return false;
  const between = vecSub(a.point, b.point);
  return isAlmost(a.axis, b.axis, Math.abs(a.radius - b.radius) + vecLength(vecCross(b.axis, between)));
}

function isAlmost(a: Vec3, b: Vec3, distance: number): boolean {
  if (distance > NEAR_DISTANCE) return false;
  const angle = vecLength(vecCross(a, b));
  return angle < NEAR_ANGLE && (angle > SAME_ANGLE || distance > SAME_DISTANCE);
}
