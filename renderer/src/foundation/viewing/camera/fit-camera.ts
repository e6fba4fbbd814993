import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { boxCorners, viewHeightAt } from "./camera-matrices.ts";
import {
  cameraBasis,
  DEFAULT_CAMERA,
  DEFAULT_FOV_DEG,
  isOrthographic,
  MAX_CAMERA_DISTANCE,
  MIN_CAMERA_DISTANCE,
  type CameraPose,
} from "./camera-pose.ts";
import { tanHalfFov } from "./field-of-view.ts";

/** The part of the view, from its middle to its border, that the model may fill. */
const FILLED = 0.85;

/**
 * Looks the same way at the middle of the boxes, from where all of them are in the picture. Without boxes it shows as
 * much around the origin as a new project does.
 */
export function fitCameraToBounds(boxes: readonly Bounds[], pose: CameraPose, aspect: number): CameraPose {
  const tangent = tanHalfFov(isOrthographic(pose) ? DEFAULT_FOV_DEG : pose.fov);
  if (boxes.length === 0) {
    const distance = viewHeightAt(DEFAULT_CAMERA, DEFAULT_CAMERA.distance) / (2 * tangent);
    return { ...pose, target: DEFAULT_CAMERA.target, distance };
  }
  const target = middleOf(boxes);
  const { right, up, back } = cameraBasis(pose);
  let distance = MIN_CAMERA_DISTANCE;
  for (const corner of boxes.flatMap(boxCorners)) {
    const arm = vecSub(corner, target);
    const reach = Math.max(Math.abs(vecDot(arm, up)), Math.abs(vecDot(arm, right)) / aspect);
    // What stands nearer to the eye needs more room in perspective.
    const nearer = isOrthographic(pose) ? 0 : vecDot(arm, back);
    distance = Math.max(distance, reach / (tangent * FILLED) + nearer);
  }
  return { ...pose, target, distance: Math.min(distance, MAX_CAMERA_DISTANCE) };
}

function middleOf(boxes: readonly Bounds[]): Vec3 {
  const along = (axis: 0 | 1 | 2): number => {
    const min = boxes.reduce((least, box) => Math.min(least, box.min[axis]), Infinity);
    const max = boxes.reduce((most, box) => Math.max(most, box.max[axis]), -Infinity);
    return (min + max) / 2;
  };
  return [along(0), along(1), along(2)];
}
