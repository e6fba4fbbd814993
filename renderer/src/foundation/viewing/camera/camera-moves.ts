import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { pointOnRayAtDepth, viewDepth, viewHeightAt, worldPerPixel } from "./camera-matrices.ts";
import {
  cameraBasis,
  DEFAULT_FOV_DEG,
  isOrthographic,
  MAX_CAMERA_DISTANCE,
  MAX_FOV_DEG,
  MAX_PITCH,
  MIN_CAMERA_DISTANCE,
  MIN_FOV_DEG,
  viewDirection,
  type CameraPose,
} from "./camera-pose.ts";
import { tanHalfFov } from "./field-of-view.ts";
import type { Ray } from "./screen-rays.ts";

const ORBIT_RAD_PER_PX = 0.006;

const clampDistance = (distance: number): number => clamp(distance, MIN_CAMERA_DISTANCE, MAX_CAMERA_DISTANCE);

/** Turns the camera about its target as the pointer moves by so many pixels. */
export const orbitCamera = (pose: CameraPose, dx: number, dy: number): CameraPose => ({
  ...pose,
  yaw: pose.yaw - ORBIT_RAD_PER_PX * dx,
  pitch: clamp(pose.pitch + ORBIT_RAD_PER_PX * dy, -MAX_PITCH, MAX_PITCH),
});

/** The same about another point, which stays where it is in the picture. */
export function orbitAboutPivot(pose: CameraPose, dx: number, dy: number, pivot: Vec3 | null): CameraPose {
  const turned = orbitCamera(pose, dx, dy);
  if (!pivot) return turned;
  const [before, after] = [cameraBasis(pose), cameraBasis(turned)];
  const arm = vecSub(pose.target, pivot);
  const along = (axis: "right" | "up" | "back"): Vec3 => vecScale(after[axis], vecDot(arm, before[axis]));
  return { ...turned, target: vecAdd(pivot, vecAdd(along("right"), vecAdd(along("up"), along("back")))) };
}

/** Shifts the picture with the pointer; what lies at this depth stays under it. */
export function panCamera(
  pose: CameraPose,
  dx: number,
  dy: number,
  viewportHeightPx: number,
  depth = pose.distance,
): CameraPose {
  const { right, up } = cameraBasis(pose);
  const scale = worldPerPixel(pose, depth, viewportHeightPx);
  return { ...pose, target: vecAdd(pose.target, vecAdd(vecScale(right, -dx * scale), vecScale(up, dy * scale))) };
}

/** Multiplies the distance; a point given stays where it is in the picture. */
export function zoomCamera(pose: CameraPose, factor: number, point: Vec3 | null = null): CameraPose {
  const distance = clampDistance(pose.distance * factor);
  if (!point) return { ...pose, distance };
  const approach = 1 - distance / pose.distance;
  return { ...pose, distance, target: vecAdd(pose.target, vecScale(vecSub(point, pose.target), approach)) };
}

/** Zooms towards what lies on the ray at this depth, or at the target's depth when none is known. */
export function zoomAtPointer(pose: CameraPose, factor: number, ray: Ray, depth: number | null): CameraPose {
  const isKnown = depth !== null && depth > 1e-4 * pose.distance && !isOrthographic(pose);
  return zoomCamera(pose, factor, pointOnRayAtDepth(pose, ray, isKnown ? depth : pose.distance));
}

/** How far away a lens of this angle shows so much height. */
const distanceFor = (height: number, fov: number): number => height / (2 * tanHalfFov(fov > 0 ? fov : DEFAULT_FOV_DEG));

/** Keeps the target as large as it is; 0 or less is a parallel view. */
export function setFieldOfView(pose: CameraPose, degrees: number): CameraPose {
  const fov = degrees <= 0 ? 0 : clamp(degrees, MIN_FOV_DEG, MAX_FOV_DEG);
  const distance = distanceFor(viewHeightAt(pose, pose.distance), fov);
  return { ...pose, fov, distance: fov === 0 ? distance : clampDistance(distance) };
}

/** Keeps a point as large as it is, and looks at its depth from now on; angles on the way to a parallel view may be tiny. */
export function changeProjectionKeepingFraming(pose: CameraPose, degrees: number, point?: Vec3 | null): CameraPose {
  const fov = Math.max(0, degrees);
  const depth = point ? viewDepth(pose, point) : pose.distance;
  const height = viewHeightAt(pose, Math.max(1e-6, depth));
  const target = vecAdd(pose.target, vecScale(viewDirection(pose), pose.distance - depth));
  return { ...pose, target, fov, distance: distanceFor(height, fov) };
}
