/*
 * Feeds finger events to a gesture recognizer and carries out the gestures it returns, as camera
 * movements or as calls on the actions. Presses, moves, releases and cancels go through #obey,
 * which plays each gesture in order through #follow and then sets a timer, because some gestures
 * come from waiting and not from a new event. A finger has to be pressed before its release or
 * cancel counts, since those two look its id up in a shared set.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { viewDepth } from "#foundation/viewing/camera/camera-matrices.ts";
import { panCamera, zoomAtPointer } from "#foundation/viewing/camera/camera-moves.ts";
import { rollCamera } from "#foundation/viewing/camera/level-camera.ts";
import { twistRollEnabled } from "#foundation/viewing/preferences/preferences.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { beginOrbit, endOrbit } from "./orbit.ts";
import type { PointerSample } from "./pointer-event.ts";
import type { TouchGesture } from "./touch-gesture.ts";
import { TouchGestures } from "./touch-gestures.ts";
import type { ViewActions } from "./view-actions.ts";
import type { ViewPort } from "./view-port.ts";
import { zoomPointAt } from "./wheel-zoom.ts";

const TWIST_THRESHOLD_DEGREES = 12;
/** A timer may fire a little early. */
const POLL_MARGIN_MS = 5;

export interface TouchActions extends ViewActions {
  doubleTap(place: readonly [number, number], time: number): void;
  /** A finger that rested was lifted. */
  openTouchMenu(place: readonly [number, number]): void;
  step(direction: "undo" | "redo"): void;
}

/** Turns what fingers do over the view into movements of the camera, boxes and clicks. */
export class TouchInput {
  readonly #view: ViewPort;
  readonly #actions: TouchActions;
  readonly #gestures = new TouchGestures(TWIST_THRESHOLD_DEGREES);
  readonly #ids = new Set<number>();
  /**
   * The one pending poll. #obey clears it before setting another, so two polls never wait at once.
   */
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** What the two fingers have between them. */
  #pinched: Vec3 | null = null;

  constructor(view: ViewPort, actions: TouchActions) {
    this.#view = view;
    this.#actions = actions;
  }

  get isActive(): boolean {
    return this.#ids.size > 0;
  }

  tracks(id: number): boolean {
    return this.#ids.has(id);
  }

  press({ id, place, time }: Pick<PointerSample, "id" | "place" | "time">): void {
    this.#view.camera.stop();
    // Asked before the id is added, because afterwards the set is no longer empty. Further fingers
    // of the same touch don't prefetch again.
    if (this.#ids.size === 0) this.#view.prefetchDepths(place);
    this.#ids.add(id);
    const rolls = twistRollEnabled(preferencesStore.getState());
    // Set at each press, so a changed preference takes effect with the next finger. No twist
    // reaches Infinity, which leaves two fingers with moving and zooming.
    this.#gestures.setTwistThreshold(rolls ? TWIST_THRESHOLD_DEGREES : Infinity);
    this.#obey(this.#gestures.down({ id, x: place[0], y: place[1], t: time }), time);
  }

  move({ id, place, time }: PointerSample): void {
    this.#obey(this.#gestures.move({ id, x: place[0], y: place[1], t: time }), time);
  }

  release({ id, time }: PointerSample): void {
    // Set.delete answers whether the id was there, so a finger that isn't tracked doesn't reach
    // the recognizer. The id goes first, so that isActive is already false inside #obey when the
    // last finger lifts.
    if (this.#ids.delete(id)) this.#obey(this.#gestures.up(id, time), time);
  }

  cancel({ id, time }: PointerSample): void {
    if (this.#ids.delete(id)) this.#obey(this.#gestures.cancel(id), time);
  }

  /** A pen came down, or the user pressed Escape. */
  cancelAll(time: number): void {
    this.#obey(this.#gestures.cancelAll(), time);
  }

  dispose(): void {
    clearTimeout(this.#timer);
  }

  /**
   * Runs for an empty list too, because even an event without a gesture can change when the next
   * poll is due.
   */
  #obey(gestures: readonly TouchGesture[], time: number): void {
    for (const gesture of gestures) this.#follow(gesture, time);
    if (!this.isActive) this.#view.marks.setState({ pressRing: null });
    if (gestures.length > 0) this.#view.redraw();
    clearTimeout(this.#timer);
    const pause = this.#gestures.nextPollIn(time);
    if (pause === null) return;
    // The poll is told the planned time, not the clock's. With time 1000 and a pause of 400 the
    // timer is set for 405 ms and the recognizer hears 1405, so it sees the deadline as passed
    // even if the timer fires at 1403.
    const due = time + pause + POLL_MARGIN_MS;
    this.#timer = setTimeout(() => this.#obey(this.#gestures.poll(due), due), pause + POLL_MARGIN_MS);
  }

  #follow(gesture: TouchGesture, time: number): void {
    const { camera, marks } = this.#view;
    const { touchUndoGestures } = preferencesStore.getState();
    // Any gesture other than a long press takes the ring away, which is why the longPress case
    // below has nothing left to do.
    marks.setState({ pressRing: gesture.type === "longPress" ? [gesture.x, gesture.y] : null });
    switch (gesture.type) {
      case "longPress":
        break;
      case "tap": {
        const place = [gesture.x, gesture.y] as const;
        // A tap collects, unless the selection came from a commit; then it replaces that
        // selection.
        const additive = !documentStore.getState().selectionFromCommit();
        if (gesture.count === 2) this.#actions.doubleTap(place, time);
        else this.#actions.click({ place, time, type: "touch", additive });
        break;
      }
      case "contextMenu":
        this.#actions.openTouchMenu([gesture.x, gesture.y]);
        break;
      case "boxStart":
      case "boxMove":
        this.#actions.showBox({ from: [gesture.x0, gesture.y0], to: [gesture.x, gesture.y] }, true);
        break;
      case "boxEnd":
        this.#actions.finishBox(true);
        break;
      case "boxCancel":
        this.#actions.cancelBox();
        break;
      case "orbitStart":
        beginOrbit(this.#view, [gesture.x, gesture.y]);
        break;
      case "orbit":
        camera.orbit(gesture.dx, gesture.dy);
        break;
      case "orbitEnd":
        endOrbit(this.#view);
        camera.glide("orbit", gesture);
        break;
      case "transformStart":
        camera.stop();
        // Looked up once and kept for the whole gesture, so that later steps measure their depth
        // to the same point.
        this.#pinched = zoomPointAt(this.#view, [gesture.cx, gesture.cy]);
        break;
      case "transform":
        this.#transform(gesture);
        break;
      case "transformEnd":
        camera.glide("pan", gesture);
        break;
      case "twoFingerTap":
        if (touchUndoGestures) this.#actions.step("undo");
        break;
      case "threeFingerTap":
        if (touchUndoGestures) this.#actions.step("redo");
        break;
      case "threeFingerSwipe":
        if (touchUndoGestures) this.#actions.step(gesture.direction === "left" ? "undo" : "redo");
        break;
    }
  }

  /** What was between the fingers at the start stays there. */
  #transform({ cx, cy, dx, dy, scale, rotation }: TouchGesture & { readonly type: "transform" }): void {
    const { camera, heightPx } = this.#view;
    // Takes the pose as an argument because the depth to the pinched point has to be measured
    // again once the pan has moved the camera.
    const depthIn = (pose: typeof camera.pose): number | null => this.#pinched && viewDepth(pose, this.#pinched);
    let pose = panCamera(camera.pose, dx, dy, heightPx, depthIn(camera.pose) ?? undefined);
    // The ray is cast from the panned pose, which the camera doesn't have yet. A scale of 1
    // changes nothing, and one of 0 or less has no usable inverse.
    const ray = scale > 0 && scale !== 1 ? this.#view.rayAt([cx, cy], pose) : null;
    // Spreading the fingers to twice their distance gives a scale of 2 and so a factor of 0.5,
    // which brings the camera to half its distance.
    if (ray) pose = zoomAtPointer(pose, 1 / scale, ray, depthIn(pose));
    if (rotation !== 0 && twistRollEnabled(preferencesStore.getState())) pose = rollCamera(pose, rotation);
    // Pan, zoom and roll reach the camera as one pose, so it isn't steered to the steps between.
    camera.steer(pose);
  }
}
