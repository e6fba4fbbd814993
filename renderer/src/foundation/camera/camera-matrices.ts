import { lookAtMatrix, mat4Multiply, orthographicMatrix, perspectiveMatrix, type Matrix4 } from "../math/matrix4.ts";

import { cameraBasis, cameraEye, fovRadians, isOrthographic, type CameraPose } from "./camera-pose.ts";

export interface ClipPlanes {
  readonly near: number;
  readonly far: number;
}

/** Half the height of the view at a distance of 1. */
const halfHeight = (pose: Pick<CameraPose, "fov">): number => Math.tan(fovRadians(pose) / 2);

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
