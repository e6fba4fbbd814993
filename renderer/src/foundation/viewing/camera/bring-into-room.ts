import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { viewDepth, worldPerPixel } from "./camera-matrices.ts";
import { cameraBasis, type CameraPose } from "./camera-pose.ts";

/** A part of the view, in pixels from its top left corner. */
export interface Room {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

export interface ViewSize {
  readonly width: number;
  readonly height: number;
}

const ZOOM_STEP = 1.03;

/**
 * The least move that shows all points in the room: a pan, from further away only where no pan is enough. Null when
 * the eye would have to stand beyond `farthest`.
 */
export function bringIntoRoom(
  points: readonly Vec3[],
  pose: CameraPose,
  size: ViewSize,
  room: Room,
  farthest: number,
): CameraPose | null {
  for (let { distance } = pose; ; distance *= ZOOM_STEP) {
    const panned = panIntoRoom(points, { ...pose, distance }, size, room);
    if (panned || distance * ZOOM_STEP > farthest) return panned;
  }
}

function panIntoRoom(
  points: readonly Vec3[],
  pose: CameraPose,
  { width, height }: ViewSize,
  room: Room,
): CameraPose | null {
  const { right, up } = cameraBasis(pose);
  /** Each point allows a stretch of shifts, which in perspective depends on its depth. */
  const shiftAlong = (axis: Vec3, fromPx: number, toPx: number): Vec3 | null => {
    let [least, most] = [-Infinity, Infinity];
    for (const point of points) {
      const scale = worldPerPixel(pose, viewDepth(pose, point), height);
      if (scale <= 0) return null;
      const along = vecDot(vecSub(point, pose.target), axis);
      least = Math.max(least, along - toPx * scale);
      most = Math.min(most, along - fromPx * scale);
    }
    return least <= most ? vecScale(axis, clamp(0, least, most)) : null;
  };
  const across = shiftAlong(right, room.left - width / 2, room.right - width / 2);
  const upwards = shiftAlong(up, height / 2 - room.bottom, height / 2 - room.top);
  return across && upwards && { ...pose, target: vecAdd(pose.target, vecAdd(across, upwards)) };
}
