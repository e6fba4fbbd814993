import {
  lookAtMatrix,
  mat4Multiply,
  orthographicMatrix,
  perspectiveMatrix,
  type Matrix4,
} from "#foundation/basics/math/matrix4.ts";
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCorners, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { cameraBasis, cameraEye, fovRadians, isOrthographic, viewDirection, type CameraPose } from "./camera-pose.ts";
import type { Ray } from "./screen-rays.ts";

export interface ClipPlanes {
  readonly near: number;
  readonly far: number;
}

/** Half the height of the view at a distance of 1. */
const halfHeight = (pose: Pick<CameraPose, "fov">): number => Math.tan(fovRadians(pose) / 2);

/** How far a point lies in front of the eye; negative behind it. */
export const viewDepth = (pose: CameraPose, point: Vec3): number =>
  vecDot(vecSub(cameraEye(pose), point), viewDirection(pose));

/** Null for a ray that doesn't run away from the viewer. */
export function pointOnRayAtDepth(pose: CameraPose, { origin, direction }: Ray, depth: number): Vec3 | null {
  const forward = -vecDot(direction, viewDirection(pose));
  if (forward < 1e-9) return null;
  return vecAdd(origin, vecScale(direction, (depth - viewDepth(pose, origin)) / forward));
}

/** In millimetres, at a distance in front of the eye. */
export const viewHeightAt = (pose: CameraPose, depth: number): number =>
  2 * halfHeight(pose) * (isOrthographic(pose) ? pose.distance : Math.max(0, depth));

export const worldPerPixel = (pose: CameraPose, depth: number, viewportHeightPx: number): number =>
  viewHeightAt(pose, depth) / Math.max(1, viewportHeightPx);

export const viewMatrix = (pose: CameraPose): Matrix4 =>
  lookAtMatrix(cameraEye(pose), pose.target, cameraBasis(pose).up);

/** The aspect is the width over the height; the clip planes follow the distance unless they are given. */
export function projectionMatrix(
  aspect: number,
  distance: number,
  fov?: number,
  { near, far }: Partial<ClipPlanes> = {},
): Matrix4 {
  const lens = fov === undefined ? {} : { fov };
  const reach = 50 * distance;
  if (isOrthographic(lens)) {
    const top = distance * halfHeight(lens);
    // The eye of a parallel view may stand within the model, so what lies behind it is shown too.
    return orthographicMatrix(top * aspect, top, near ?? -reach, far ?? reach);
  }
  const nearest = near ?? Math.max(0.01, 0.002 * distance);
  return perspectiveMatrix(fovRadians(lens), aspect, nearest, far ?? Math.max(nearest + 1, reach));
}

/** From the world to clip space. */
export const viewProjection = (pose: CameraPose, aspect: number, planes?: Partial<ClipPlanes>): Matrix4 =>
  mat4Multiply(projectionMatrix(aspect, pose.distance, pose.fov, planes), viewMatrix(pose));

/** How many times further than the near plane the far one may lie before the depth buffer can't tell surfaces apart. */
const CLIP_DEPTH_RATIO = 100_000;

/** The clip planes that keep a box and a grid around the origin in the picture, as near to each other as they can be. */
export function cameraClipRange(pose: CameraPose, box: Bounds | null, gridReach: number | null): ClipPlanes {
  const { distance } = pose;
  const isParallel = isOrthographic(pose);
  let [near, far] = [Infinity, -Infinity];
  if (box) {
    const depths = boxCorners(box).map((corner) => viewDepth(pose, corner));
    [near, far] = [Math.min(...depths), Math.max(...depths)];
    const margin = Math.max(0.001, 0.02 * (far - near));
    [near, far] = [near - margin, far + margin];
    if (!isParallel) near = Math.max(near, 0.005 * distance);
  }
  if (gridReach !== null) {
    far = Math.max(far, distance + gridReach);
    near = Math.min(near, isParallel ? distance - gridReach : 0.5 * Math.abs(cameraEye(pose)[2]));
  }
  if (!Number.isFinite(near) || !Number.isFinite(far)) {
    const reach = 50 * distance;
    return isParallel
      ? { near: -reach, far: reach }
      : { near: Math.max(0.01, 0.002 * distance), far: Math.max(1, reach) };
  }
  if (isParallel) {
    const margin = Math.max(0.001, 0.01 * (far - near));
    return { near: near - margin, far: far + margin };
  }
  const farthest = Math.max(1.01 * far, 0.001);
  return { near: Math.max(near, farthest / CLIP_DEPTH_RATIO, 1e-4), far: farthest };
}
