import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isWheelZoomReversed, navigationPresetById, wheelZoomFactor } from "#foundation/viewing/input/navigation.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { palmRejector } from "./palm-rejector.ts";
import type { PointerSample } from "./pointer-event.ts";
import { PointerInput } from "./pointer-input.ts";
import { TouchInput, type TouchActions } from "./touch-input.ts";
import type { ViewPort } from "./view-port.ts";
import { WheelZoom } from "./wheel-zoom.ts";

/** Hands each pointer over the view to who understands it: mice and pens, fingers, and the wheel. */
export class ViewInput {
  readonly #view: ViewPort;
  readonly #actions: TouchActions;
  readonly #pointer: PointerInput;
  readonly #touch: TouchInput;
  readonly #wheel = new WheelZoom();
  #isCoarse: boolean;

  constructor(view: ViewPort, actions: TouchActions, startsCoarse: boolean) {
    this.#view = view;
    this.#actions = actions;
    this.#pointer = new PointerInput(view, actions);
    this.#touch = new TouchInput(view, actions);
    this.#isCoarse = startsCoarse;
  }

  /** The view was last touched with a finger, which aims less exactly. */
  get isCoarse(): boolean {
    return this.#isCoarse;
  }

  get dragsHandle(): boolean {
    return this.#pointer.dragsHandle;
  }

  get hidesGizmo(): boolean {
    return this.#pointer.hidesGizmo;
  }

  press(sample: PointerSample, contactSizePx: number): void {
    this.#actions.dismiss();
    if (sample.type === "touch") {
      this.#touchDown(sample, contactSizePx);
      return;
    }
    this.#isCoarse = false;
    this.#pointer.press(sample);
  }

  /** Wherever over the view a pen comes down, what touched it before is the pen's hand. */
  makeWayForPen(time: number): void {
    if (!preferencesStore.getState().palmRejection) return;
    this.#touch.cancelAll(time);
    this.#pointer.revertTouchDrag();
  }

  #touchDown(sample: PointerSample, sizePx: number): void {
    const { palmRejection } = preferencesStore.getState();
    if (palmRejection && palmRejector.isPalm(sample.time, sizePx)) return;
    if (this.#pointer.touchId !== null) return;
    if (!this.#touch.isActive && this.#pointer.pressHandle(sample)) return;
    this.#isCoarse = true;
    this.#touch.press(sample);
  }

  /** Takes over fingers that something above the view doesn't want. */
  adoptTouches(touches: readonly Pick<PointerSample, "id" | "place">[], time: number): void {
    for (const { id, place } of touches) {
      if (this.#touch.tracks(id)) continue;
      this.#isCoarse = true;
      this.#touch.press({ id, place, time });
    }
  }

  move(sample: PointerSample): void {
    if (this.#isPointer(sample)) this.#pointer.move(sample);
    else this.#touch.move(sample);
  }

  release(sample: PointerSample): void {
    if (this.#isPointer(sample)) this.#pointer.release(sample);
    else this.#touch.release(sample);
  }

  cancel(sample: PointerSample): void {
    if (this.#isPointer(sample)) this.#pointer.cancel();
    else this.#touch.cancel(sample);
  }

  /** The pointer has left the view, and may come back elsewhere. */
  leave(): void {
    this.#pointer.endPenHover();
  }

  /** Puts back the handle that is being dragged; false when there is nothing to put back. */
  revertHandleDrag(): boolean {
    return this.#pointer.revertHandleDrag();
  }

  /** Ends whatever the pointers are doing. */
  cancelAll(time: number): void {
    this.#pointer.cancel();
    this.#touch.cancelAll(time);
  }

  turnWheel(event: Parameters<typeof wheelZoomFactor>[0], place: Vec2, time: number): void {
    const preferences = preferencesStore.getState();
    const isReversed = isWheelZoomReversed(navigationPresetById(preferences.navigationPreset), preferences);
    const factor = wheelZoomFactor(event, isReversed);
    if (factor !== 1) this.#wheel.turn(this.#view, factor, place, time);
  }

  dispose(): void {
    this.#touch.dispose();
  }

  /** A finger that drags a handle does what a mouse would. */
  #isPointer({ type, id }: PointerSample): boolean {
    return type !== "touch" || this.#pointer.touchId === id;
  }
}
