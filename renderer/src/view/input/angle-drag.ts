import { wrapDegrees } from "#foundation/basics/math/angles.ts";
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { AngleHandle } from "#view/handles/tool-view.ts";

const DEGREES = 180 / Math.PI;

/** Where the ray meets the ring's plane, as an angle from its zero; null when it doesn't. */
export function ringAngleAtRay({ center, axis, ref }: AngleHandle, ray: Ray): number | null {
  const point = intersectRayPlane(ray.origin, ray.direction, center, axis);
  if (!point) return null;
  const arm = vecSub(point, center);
  const [x, y] = [vecDot(arm, ref), vecDot(arm, vecCross(axis, ref))];
  return Math.hypot(x, y) < 1e-9 ? null : Math.atan2(y, x) * DEGREES;
}

/** What the pointer makes of a handle's angle; null where it can't tell. */
export type AngleAtPointer = (ray: Ray | null, place: Vec2) => number | null;

/** Follows the pointer round the ring, also more than once. */
function alongRing(handle: AngleHandle, startRay: Ray): AngleAtPointer | null {
  let last = ringAngleAtRay(handle, startRay);
  if (last === null) return null;
  let angle = handle.value;
  return (ray) => {
    const current = ray && ringAngleAtRay(handle, ray);
    if (current === null || last === null) return null;
    angle += wrapDegrees(current - last);
    last = current;
    return angle;
  };
}

/**
 * A ring that is seen from its edge, and a lever, follow the pointer along a line on the screen: the direction in which
 * the grabbed part moves.
 */
function alongScreen(
  handle: AngleHandle,
  ray: Ray,
  start: Vec2,
  project: (point: Vec3) => Vec2 | null,
): AngleAtPointer | null {
  const { center, ref, radius, value } = handle;
  const axis = vecNormalize(handle.axis);
  const isLever = handle.drag === "lever";
  // Of a ring, the part that faces the viewer was grabbed.
  const towardsViewer = vecSub(vecScale(axis, vecDot(ray.direction, axis)), ray.direction);
  const grabbed = vecNormalize(isLever ? ref : towardsViewer);
  const length = isLever ? (handle.lever ?? radius) : radius;
  const from = project(center);
  const to = project(vecAdd(center, vecScale(vecCross(axis, grabbed), length)));
  const leverPx = from && to ? dist2(from, to) : 0;
  if (!from || !to || leverPx < 1) return null;
  const [tx, ty] = [(to[0] - from[0]) / leverPx, (to[1] - from[1]) / leverPx];
  const lean = Math.tan(Math.min(89, Math.max(-89, value)) / DEGREES);
  return (_ray, [x, y]) => {
    const travel = (x - start[0]) * tx + (y - start[1]) * ty;
    return isLever ? Math.atan(lean + travel / leverPx) * DEGREES : value + (travel / leverPx) * DEGREES;
  };
}

/** Below this slope between the line of sight and the ring's plane, the ring is as good as a line. */
const EDGE_ON = 0.2;

/** Begins to drag an angle; null when the pointer can't tell one. */
export function grabAngle(
  handle: AngleHandle,
  ray: Ray,
  place: Vec2,
  project: (point: Vec3) => Vec2 | null,
): AngleAtPointer | null {
  const isEdgeOn = Math.abs(vecDot(ray.direction, handle.axis)) / vecLength(handle.axis) < EDGE_ON;
  return handle.drag === "lever" || isEdgeOn ? alongScreen(handle, ray, place, project) : alongRing(handle, ray);
}
