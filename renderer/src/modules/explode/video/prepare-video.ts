import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { phaseCount } from "#foundation/model/explode/explode-view.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { renderCameraPose } from "#foundation/viewing/camera/render-camera.ts";

import { movedBounds } from "./moved-bounds.ts";
import { filmedModel } from "./moved-model.ts";
import { planVideoFrames, type PlannedFrame, type VideoPlan } from "./plan-frames.ts";
import { pictureDrawer } from "./render-frame.ts";
import { USUAL_CAMERA, type VideoRequest } from "./video-request.ts";

export interface VideoRender {
  readonly plan: VideoPlan;
  /** Straight colours, the top row first. */
  readonly frame: (index: number) => Promise<Uint8ClampedArray<ArrayBuffer>>;
}

/** The share of a picture that stays free on each side. */
export const PICTURE_MARGIN = 0.075;
const SAMPLES_PER_PHASE = 8;
const MOST_SAMPLES = 600;

/** In degrees. */
const ORBIT_SAMPLES = Array.from({ length: 72 }, (_, sample) => 5 * sample);

/** Plans a video of the model as it is now, with one camera that sees all of it. */
export function prepareVideoRender(request: VideoRequest, context: BodyTransformContext, onGpu: boolean): VideoRender {
  const { content, width, height, camera = USUAL_CAMERA, background = "light", pose } = request;
  const plan = planVideoFrames(request, context);
  const modelIn = filmedModel(plan, pose, context);
  const span = movedBounds(
    context.bodies,
    sampledFrames(plan).map((frame) => modelIn(frame).transforms),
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

/** Close enough that nothing leaves the picture in between. */
function sampledFrames({ view, frameCount, frameAt }: VideoPlan): readonly PlannedFrame[] {
  const phases = view ? phaseCount(view) : 0;
  const count = Math.min(MOST_SAMPLES, view ? SAMPLES_PER_PHASE * phases : Math.max(1, frameCount - 1));
  return Array.from({ length: count + 1 }, (_, sample) =>
    view
      ? { kind: "explode", position: (phases * sample) / count, orbitDeg: 0 }
      : frameAt(Math.round(((frameCount - 1) * sample) / count)),
  );
}
