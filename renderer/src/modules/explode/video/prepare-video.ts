import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { renderCameraPose } from "#foundation/viewing/camera/render-camera.ts";

import { movedBounds } from "./moved-bounds.ts";
import { filmedModel } from "./moved-model.ts";
import { planVideoFrames, type VideoPlan } from "./plan-frames.ts";
import { pictureDrawer } from "./render-frame.ts";
import { USUAL_CAMERA, type VideoRequest } from "./video-request.ts";

export interface VideoRender {
  readonly plan: VideoPlan;
  /** Straight colours, the top row first. */
  readonly frame: (index: number) => Promise<Uint8ClampedArray<ArrayBuffer>>;
}

/** The share of a picture that stays free on each side. */
export const PICTURE_MARGIN = 0.075;
const SPAN_SAMPLES = 24;

/** In degrees. */
const ORBIT_SAMPLES = Array.from({ length: 72 }, (_, sample) => 5 * sample);

/** Plans a video of the model as it is now, with one camera that sees all of it. */
export function prepareVideoRender(request: VideoRequest, context: BodyTransformContext, onGpu: boolean): VideoRender {
  const { content, width, height, camera = USUAL_CAMERA, background = "light", pose } = request;
  const plan = planVideoFrames(request, context);
  const modelIn = filmedModel(plan, pose, context);
  const span = movedBounds(
    context.bodies,
    sampledFrames(plan.frameCount).map((index) => modelIn(plan.frameAt(index)).transforms),
  );
  const poseAt = (orbit: number): CameraPose =>
    renderCameraPose(camera.view, camera.projection, span, width / height, { margin: PICTURE_MARGIN, orbit });
  // As far away as any direction needs: the model would swell and shrink if each had its own distance.
  const directions = content.kind === "orbitExplode" ? ORBIT_SAMPLES : [0];
  const distance = Math.max(...directions.map((orbit) => poseAt(orbit).distance));
  const draw = pictureDrawer(context, { width, height, background }, onGpu);
  return {
    plan,
    async frame(index) {
      const planned = plan.frameAt(index);
      const orbit = planned.kind === "explode" ? planned.orbitDeg : 0;
      return draw(modelIn(planned), { ...poseAt(orbit), distance });
    },
  };
}

/** From the first to the last. */
function sampledFrames(frameCount: number): readonly number[] {
  const count = Math.min(SPAN_SAMPLES, frameCount);
  return Array.from({ length: count }, (_, sample) => Math.round((sample * (frameCount - 1)) / Math.max(1, count - 1)));
}
