/*
 * Applies pointer movement to the camera as an orbit, a pan or a zoom, the action being fixed when
 * the drag is made. Each moveBy takes the step since the last one and redraws the view; end must
 * follow, so that an orbit that has begun is also closed.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { panCamera } from "#foundation/viewing/camera/camera-moves.ts";
import type { NavigationAction } from "#foundation/viewing/input/navigation.ts";

import { beginOrbit, endOrbit } from "./orbit.ts";
import type { ViewPort } from "./view-port.ts";
import { zoomPointAt, zoomTowards } from "./wheel-zoom.ts";

/**
 * Used as an exponent, so steps multiply: 100 px give a factor of about 1.65, and the same way
 * back undoes it.
 */
const ZOOM_PER_PX = 0.005;

/** Moves the camera with the pointer, from the place where that began. */
export class NavigationDrag {
  readonly action: NavigationAction;
  readonly #view: ViewPort;
  readonly #start: Vec2;
  /** What zooming goes towards; found at the start, before the picture changes. */
  readonly #point: Vec3 | null;
  /**
   * Set by the first move, so a press without movement neither begins nor ends an orbit.
   */
  #isOrbiting = false;

  constructor(view: ViewPort, action: NavigationAction, start: Vec2) {
    this.#view = view;
    this.action = action;
    this.#start = start;
    this.#point = action === "zoom" ? zoomPointAt(view, start) : null;
    if (action === "orbit") view.prefetchDepths(start);
  }

  moveBy(dx: number, dy: number): void {
    const { camera, heightPx } = this.#view;
    switch (this.action) {
      case "orbit":
        if (!this.#isOrbiting) beginOrbit(this.#view, this.#start);
        this.#isOrbiting = true;
        camera.orbit(dx, dy);
        break;
      case "pan":
        camera.steer(panCamera(camera.pose, dx, dy, heightPx));
        break;
      case "zoom":
        zoomTowards(this.#view, Math.exp(ZOOM_PER_PX * dy), this.#start, this.#point);
        break;
    }
    this.#view.redraw();
  }

  end(): void {
    if (this.#isOrbiting) endOrbit(this.#view);
  }
}
