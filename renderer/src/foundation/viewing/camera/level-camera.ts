import type { CameraPose } from "./camera-pose.ts";

const { PI } = Math;

/** Into −π to π; both ends stay as they are. */
export const wrapAngle = (angle: number): number =>
  Math.abs(angle) <= PI ? angle : angle - 2 * PI * Math.round(angle / (2 * PI));

/** Turns the picture anticlockwise. */
export function rollCamera(pose: CameraPose, degrees: number): CameraPose {
  const roll = wrapAngle((pose.roll ?? 0) + (degrees * PI) / 180);
  return { ...pose, roll: Math.abs(roll) < 1e-9 ? 0 : roll === -PI ? PI : roll };
}

/** Straight up or down, give or take what rounding does. */
const STEEPEST = PI / 2 + 1e-12;

/** Z points up in the picture. */
export const isCameraLevel = ({ roll = 0, pitch }: CameraPose): boolean => roll === 0 && Math.abs(pitch) <= STEEPEST;

/** Looks the same way with Z pointing up. */
export function levelCamera(pose: CameraPose): CameraPose {
  if (isCameraLevel(pose)) return pose;
  let { yaw, roll = 0 } = pose;
  let pitch = wrapAngle(pose.pitch);
  if (Math.abs(pitch) > PI / 2) {
    // Upside down: the same view from the other side of the pole.
    pitch = Math.sign(pitch) * PI - pitch;
    yaw += PI;
    roll += PI;
  }
  // Looking along Z, turning the picture and turning about Z are one.
  if (Math.abs(pitch) >= PI / 2 - 0.001) yaw -= Math.sign(pitch) * roll;
  return { ...pose, yaw: wrapAngle(yaw), pitch, roll: 0 };
}

const PLAN_VIEW_TOLERANCE = PI / 360;

/** Turns the model about Z in a view from the top or bottom; null in all others. */
export function rollPlanView(pose: CameraPose, degrees: number): CameraPose | null {
  const steepness = Math.abs(pose.pitch);
  if (steepness < PI / 2 - PLAN_VIEW_TOLERANCE || steepness > STEEPEST) return null;
  const plan = { ...levelCamera(pose), pitch: (Math.sign(pose.pitch) * PI) / 2 };
  return levelCamera(rollCamera(plan, degrees));
}
