import { vecAdd, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";

import { viewHeightAt } from "./camera-matrices.ts";
import { fovDegrees, type CameraPose } from "./camera-pose.ts";
import { fovFromTanHalf, tanHalfFov } from "./field-of-view.ts";
import { wrapAngle } from "./level-camera.ts";

/** Between two positive sizes, so that equal steps look equal. */
const between = (from: number, to: number, t: number): number => from * (to / from) ** t;

/** The pose a fraction of the way from one to the other, turning the shorter way. */
export function interpolateCameraPose(from: CameraPose, to: CameraPose, t: number): CameraPose {
  if (t >= 1) return to;
  const fov = fovDegrees(to);
  const fromRoll = from.roll ?? 0;
  const pose: CameraPose = {
    ...to,
    target: vecAdd(from.target, vecScale(vecSub(to.target, from.target), t)),
    yaw: from.yaw + wrapAngle(to.yaw - from.yaw) * t,
    pitch: from.pitch + (to.pitch - from.pitch) * t,
    roll: fromRoll + wrapAngle((to.roll ?? 0) - fromRoll) * t,
  };
  if (fovDegrees(from) === fov) return { ...pose, distance: between(from.distance, to.distance, t) };
  // What is framed changes evenly while the lens does: a parallel view is met through ever narrower angles.
  const height = between(viewHeightAt(from, from.distance), viewHeightAt(to, to.distance), t);
  const [start, end] = [tanHalfFov(from.fov), tanHalfFov(to.fov)];
  const lens = fovFromTanHalf(start + (end - start) * t);
  return { ...pose, fov: lens, distance: height / (2 * tanHalfFov(lens)) };
}
