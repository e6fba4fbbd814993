import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { viewDepth } from "#foundation/viewing/camera/camera-matrices.ts";
import { zoomAtPointer } from "#foundation/viewing/camera/camera-moves.ts";
import { isOrthographic } from "#foundation/viewing/camera/camera-pose.ts";

import type { ViewPort } from "./view-port.ts";

const ANCHOR_PAUSE_MS = 300;
const ANCHOR_MOVE_PX = 4;

/** The point that zooming goes towards; none in a parallel view, where depth makes no difference. */
export const zoomPointAt = (view: ViewPort, place: Vec2): Vec3 | null =>
  isOrthographic(view.camera.pose) ? null : (view.depthPointAt(place, false)?.point ?? null);

/** Multiplies the camera's distance, towards a point of the model that is seen at this place. */
export function zoomTowards(view: ViewPort, factor: number, place: Vec2, point: Vec3 | null): void {
  const { camera } = view;
  const { pose } = camera;
  const ray = view.rayAt(place);
  if (ray) camera.steer(zoomAtPointer(pose, factor, ray, point && viewDepth(pose, point)));
  view.redraw();
}

/** One turn of the wheel keeps going towards the same point, whatever comes under the pointer on the way. */
export class WheelZoom {
  #anchor: { readonly place: Vec2; readonly time: number; readonly point: Vec3 | null } | null = null;

  turn(view: ViewPort, factor: number, place: Vec2, time: number): void {
    const anchor = this.#anchor;
    const isSameTurn = anchor && time - anchor.time < ANCHOR_PAUSE_MS && dist2(place, anchor.place) <= ANCHOR_MOVE_PX;
    this.#anchor = isSameTurn ? { ...anchor, time } : { place, time, point: zoomPointAt(view, place) };
    zoomTowards(view, factor, place, this.#anchor.point);
  }
}
