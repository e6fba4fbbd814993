import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCorners, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { viewHeightAt } from "./camera-matrices.ts";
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

export interface Framing {
  /** The part of the view, from its middle to its border, that the model may fill. */
  readonly filled: number;
  /** How near and how far the eye may stand. */
  readonly nearest: number;
  readonly farthest: number;
}

const USUAL_FRAMING: Framing = { filled: 0.85, nearest: MIN_CAMERA_DISTANCE, farthest: MAX_CAMERA_DISTANCE };

/** The shares of the view's width and height that panels hide. */
export interface ViewCover {
  readonly left: number;
  readonly right: number;
  readonly bottom: number;
}

export const NO_COVER: ViewCover = { left: 0, right: 0, bottom: 0 };

/**
 * Looks the same way at the middle of the boxes, from where all of them are in what panels leave of the picture. Without
 * boxes it shows as much around the origin as a new project does.
 */
export function fitCameraToBounds(
  boxes: readonly Bounds[],
  pose: CameraPose,
  aspect: number,
  cover = NO_COVER,
  { filled, nearest, farthest } = USUAL_FRAMING,
): CameraPose {
  const tangent = tanHalfFov(isOrthographic(pose) ? DEFAULT_FOV_DEG : pose.fov);
  if (boxes.length === 0) {
    const distance = viewHeightAt(DEFAULT_CAMERA, DEFAULT_CAMERA.distance) / (2 * tangent);
    return { ...pose, target: DEFAULT_CAMERA.target, distance };
  }
  const middle = middleOf(boxes);
  const { right, up, back } = cameraBasis(pose);
  // The room between the panels, in halves of the view's width and height from its middle.
  const [centre, half] = [cover.left - cover.right, filled * (1 - cover.left - cover.right)];
  const [rise, halfHeight] = [cover.bottom, filled * (1 - cover.bottom)];
  let needed = nearest;
  for (const corner of boxes.flatMap(boxCorners)) {
    const arm = vecSub(corner, middle);
    // What stands nearer to the eye needs more room in perspective.
    const nearer = isOrthographic(pose) ? 0 : vecDot(arm, back);
    const forHeight = Math.abs(vecDot(arm, up) / tangent + rise * nearer) / halfHeight;
    const forWidth = Math.abs(vecDot(arm, right) / (tangent * aspect) + centre * nearer) / half;
    needed = Math.max(needed, Math.max(forHeight, forWidth) + nearer);
  }
  const fitted = { ...pose, distance: Math.min(needed, farthest) };
  return centreInRoom({ ...fitted, target: middle }, aspect, cover);
}

/** The pose `to`, moved so that what `from` shows in the middle of the room between the panels stays there. */
export const keepInRoom = (from: CameraPose, to: CameraPose, aspect: number, cover = NO_COVER): CameraPose =>
  centreInRoom({ ...to, target: middleOfRoom(from, aspect, cover) }, aspect, cover);

/** What is seen there, as far away as the target. */
export const middleOfRoom = (pose: CameraPose, aspect: number, cover: ViewCover): Vec3 =>
  vecAdd(pose.target, wayToRoom(pose, aspect, cover));

/** Shows there what the pose has in the middle of the view. */
export const centreInRoom = (pose: CameraPose, aspect: number, cover: ViewCover): CameraPose => ({
  ...pose,
  target: vecSub(pose.target, wayToRoom(pose, aspect, cover)),
});

/** From the target to what is seen in the middle of the room that panels leave of the view. */
function wayToRoom(pose: CameraPose, aspect: number, { left, right, bottom }: ViewCover): Vec3 {
  const basis = cameraBasis(pose);
  const halfHeight = viewHeightAt(pose, pose.distance) / 2;
  const across = vecScale(basis.right, (left - right) * halfHeight * aspect);
  return vecAdd(across, vecScale(basis.up, bottom * halfHeight));
}

function middleOf(boxes: readonly Bounds[]): Vec3 {
  const along = (axis: 0 | 1 | 2): number => {
    const min = boxes.reduce((least, box) => Math.min(least, box.min[axis]), Infinity);
    const max = boxes.reduce((most, box) => Math.max(most, box.max[axis]), -Infinity);
    return (min + max) / 2;
  };
  return [along(0), along(1), along(2)];
}
