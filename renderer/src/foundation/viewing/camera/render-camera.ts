import { DEGREE } from "#foundation/basics/math/angles.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import { DEFAULT_CAMERA, DEFAULT_FOV_DEG, type CameraPose } from "./camera-pose.ts";
import { fitCameraToBounds, NO_COVER } from "./fit-camera.ts";
import { STANDARD_VIEWS, type StandardView } from "./standard-views.ts";

/** Where a picture is taken from: a standard view, or where the eye stands, in degrees. */
export type RenderView = StandardView | { readonly azimuth: number; readonly elevation: number };
export type RenderProjection = "orthographic" | "perspective";

export const viewAngles = (view: RenderView): Pick<CameraPose, "yaw" | "pitch"> =>
  typeof view === "string" ? STANDARD_VIEWS[view] : { yaw: view.azimuth * DEGREE, pitch: view.elevation * DEGREE };

const degrees = (angle: number): number => roundTo(angle / DEGREE, 3);

/** How answers tell from where a picture was taken. */
export function describeCameraView(view: RenderView, projection: RenderProjection) {
  const { yaw, pitch } = viewAngles(view);
  return {
    ...(typeof view === "string" && { name: view }),
    azimuth: degrees(yaw),
    elevation: degrees(pitch),
    projection,
  };
}

interface RenderFraming {
  /** The share of the picture that stays free on each side. */
  readonly margin: number;
  /** Turns the eye about the model, in degrees. */
  readonly orbit?: number;
}

/** A camera that looks from there at the whole box, which reaches the margin in the tighter direction. */
export function renderCameraPose(
  view: RenderView,
  projection: RenderProjection,
  box: Bounds | null,
  aspect: number,
  { margin, orbit = 0 }: RenderFraming,
): CameraPose {
  const { yaw, pitch } = viewAngles(view);
  const pose: CameraPose = {
    ...DEFAULT_CAMERA,
    yaw: yaw + orbit * DEGREE,
    pitch,
    roll: 0,
    fov: projection === "perspective" ? DEFAULT_FOV_DEG : 0,
  };
  return fitCameraToBounds(box ? [box] : [], pose, aspect, NO_COVER, {
    filled: 1 - 2 * margin,
    nearest: 1e-3,
    farthest: Infinity,
  });
}
