import { vecDistance, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { cameraClipRange, viewHeightAt, viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import { isOrthographic, shadingEyePoint, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import type { FrameDepth, RenderFrame } from "#view/render/frame.ts";

import type { SceneInputs } from "./scene-inputs.ts";

/** A little more than the model, so that the clip planes cut nothing off. */
function withMargin({ min, max }: Bounds): Bounds {
  const margin = Math.max(1, 0.12 * vecDistance(max, min));
  const reach: Vec3 = [margin, margin, margin];
  return { min: vecSub(min, reach), max: [max[0] + margin, max[1] + margin, max[2] + margin] };
}

/** How far depth-tested lines stand out of surfaces, as a fraction of their distance. */
const LINE_DEPTH_BIAS = 0.0005;

export type SceneView = Pick<RenderFrame, "viewProj" | "cameraPosition"> & { readonly depth: FrameDepth };

/** How the camera sees what lies within the bounds, and the grid as far as it reaches. */
export function sceneView(
  { pose, aspect }: Pick<SceneInputs, "pose" | "aspect">,
  logicalHeight: number,
  bounds: Bounds | null,
  reach: number | null,
): SceneView {
  const range = cameraClipRange(pose, bounds && withMargin(bounds), reach);
  return {
    viewProj: viewProjection(pose, aspect, range),
    cameraPosition: shadingEyePoint(pose),
    depth: frameDepth(pose, logicalHeight, range),
  };
}

function frameDepth(
  pose: CameraPose,
  logicalHeight: number,
  { near, far }: Pick<FrameDepth, "near" | "far">,
): FrameDepth {
  const orthographic = isOrthographic(pose);
  const bias = (2 * LINE_DEPTH_BIAS) / (far - near);
  return {
    near,
    far,
    orthographic,
    worldPerPxAt1: viewHeightAt(pose, 1) / logicalHeight,
    // A constant shift in the clip space of a perspective is one in proportion to the distance.
    lineBias: bias * (orthographic ? pose.distance : near * far),
  };
}
