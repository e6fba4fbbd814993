import { vecAdd, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { cameraBasis, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import type { FrameLighting } from "#view/render/frame.ts";

import { environmentLighting, type Environment } from "./environment.ts";

/** Light from over the viewer's left shoulder, unless an environment says otherwise. */
export function sceneLighting(pose: CameraPose, isLight: boolean, environment: Environment | null): FrameLighting {
  const { right, up, back } = cameraBasis(pose);
  const fromCamera = (x: number, y: number, z: number): Vec3 =>
    vecNormalize(vecAdd(vecAdd(vecScale(right, x), vecScale(up, y)), vecScale(back, z)));
  const lighting: FrameLighting = {
    keyDir: fromCamera(-0.45, 0.65, 0.6),
    fillDir: fromCamera(0.75, -0.2, 0.45),
    right,
    up,
    sky: isLight ? [0.9, 0.92, 0.96] : [0.8, 0.84, 0.9],
    ground: isLight ? [0.5, 0.48, 0.46] : [0.36, 0.34, 0.32],
  };
  return environment ? environmentLighting(environment, lighting) : lighting;
}
