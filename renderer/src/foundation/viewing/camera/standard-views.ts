import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";

import { viewDirection, type CameraPose } from "./camera-pose.ts";

const QUARTER = Math.PI / 2;

/** Where the eye stands, as yaw and pitch. */
export const STANDARD_VIEWS = {
  iso: { yaw: -Math.PI / 4, pitch: Math.PI / 5 },
  front: { yaw: -QUARTER, pitch: 0 },
  back: { yaw: QUARTER, pitch: 0 },
  right: { yaw: 0, pitch: 0 },
  left: { yaw: Math.PI, pitch: 0 },
  top: { yaw: -QUARTER, pitch: QUARTER },
  bottom: { yaw: -QUARTER, pitch: -QUARTER },
} as const;
export type StandardView = keyof typeof STANDARD_VIEWS;

export const applyStandardView = (view: StandardView, pose: CameraPose): CameraPose => ({
  ...pose,
  ...STANDARD_VIEWS[view],
  roll: 0,
});

/** Puts the eye in a direction from the target. */
export function viewAlongDirection(direction: Vec3, pose: CameraPose): CameraPose {
  const [x, y, z] = vecNormalize(direction);
  if (Math.abs(z) > 1 - 1e-9) return applyStandardView(z > 0 ? "top" : "bottom", pose);
  return { ...pose, yaw: Math.atan2(y, x), pitch: Math.asin(z), roll: 0 };
}

const ACROSS: readonly PrincipalPlane[] = ["YZ", "XZ", "XY"];

/** The plane of the grid: the preferred one, unless it is seen from its edge and would be a mere line. */
export function gridPlaneForView(
  preferred: PrincipalPlane,
  pose: CameraPose | null,
  toleranceDegrees = 1,
): PrincipalPlane {
  if (!pose) return preferred;
  const slopes = viewDirection(pose).map(Math.abs);
  if ((slopes[ACROSS.indexOf(preferred)] ?? 0) > Math.sin(toRadians(toleranceDegrees))) return preferred;
  return ACROSS[slopes.indexOf(Math.max(...slopes))] ?? preferred;
}
