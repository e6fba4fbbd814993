import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  chordAction,
  LEFT_BUTTON,
  MIDDLE_BUTTON,
  modifierDragAction,
  mouseBindingAction,
  navigationPresetById,
  presetForPointer,
  RIGHT_BUTTON,
  type NavigationAction,
  type NavigationPreset,
} from "#foundation/viewing/input/navigation.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { DoubleClicks } from "./double-click.ts";
import { NavigationDrag } from "./navigation-drag.ts";
import { type PointerSample } from "./pointer-event.ts";
import type { HandleDrag, ViewActions } from "./view-actions.ts";
import type { ViewPort } from "./view-port.ts";

/** How far a press moves before it is a drag. */
const DRAG_PX = 4;

type DragMode =
  | { readonly kind: "click" }
  | { readonly kind: "navigate"; readonly drag: NavigationDrag }
  | { readonly kind: "box"; readonly additive: boolean }
  | { readonly kind: "handle"; readonly drag: HandleDrag };

interface Press {
  readonly sample: PointerSample;
  readonly preset: NavigationPreset;
  /** What the drag does while no second button is held. */
  readonly navigation: NavigationAction | null;
  /** A pen's tip with one key held. */
  readonly byKey: boolean;
  readonly last: Vec2;
  readonly moved: boolean;
  readonly mode: DragMode;
}

const currentPreset = (sample: PointerSample): NavigationPreset =>
  presetForPointer(navigationPresetById(preferencesStore.getState().navigationPreset), sample.type);

/** Turns what a mouse or a pen does over the view into movements of the camera, drags and clicks. */
export class PointerInput {
  readonly #view: ViewPort;
  readonly #actions: ViewActions;
  readonly #middleClicks = new DoubleClicks();
  #press: Press | null = null;
  /** A pen above the screen navigates too while a key is held. */
  #penHover: { readonly place: Vec2; readonly drag: NavigationDrag | null } | null = null;

  constructor(view: ViewPort, actions: ViewActions) {
    this.#view = view;
    this.#actions = actions;
  }

  get dragsHandle(): boolean {
    return this.#press?.mode.kind === "handle";
  }

  /** True while the Move gizmo stands in the way of what is being dragged. */
  get hidesGizmo(): boolean {
    const mode = this.#press?.mode;
    return mode?.kind === "handle" && mode.drag.hidesGizmo;
  }

  /** The finger that drags a handle. */
  get touchId(): number | null {
    const sample = this.#press?.sample;
    return sample?.type === "touch" ? sample.id : null;
  }

  press(sample: PointerSample): void {
    this.endPenHover();
    this.#view.camera.stop();
    const preset = currentPreset(sample);
    const byKey = sample.type === "pen" && sample.button === LEFT_BUTTON ? modifierDragAction(sample.modifiers) : null;
    const bound = byKey ?? mouseBindingAction(preset, sample.button, sample.modifiers);
    const navigation = bound === "select" ? null : bound;
    this.#press = {
      sample,
      preset,
      navigation,
      byKey: byKey !== null,
      last: sample.place,
      moved: false,
      mode: this.#modeOf(sample, navigation, bound === "select", byKey !== null),
    };
    this.#view.redraw();
  }

  /** A finger takes a handle; false when there is none under it. */
  pressHandle(sample: PointerSample): boolean {
    const drag = this.#actions.beginHandleDrag(sample);
    if (!drag) return false;
    this.#view.camera.stop();
    this.#press = {
      sample,
      preset: currentPreset(sample),
      navigation: null,
      byKey: false,
      last: sample.place,
      moved: false,
      mode: { kind: "handle", drag },
    };
    this.#view.redraw();
    return true;
  }

  #modeOf(sample: PointerSample, navigation: NavigationAction | null, selects: boolean, byKey: boolean): DragMode {
    const handle = sample.button === LEFT_BUTTON && !byKey ? this.#actions.beginHandleDrag(sample) : null;
    if (handle) return { kind: "handle", drag: handle };
    if (navigation) {
      return { kind: "navigate", drag: new NavigationDrag(this.#view, navigation, sample.place) };
    }
    const isFree = sample.button !== LEFT_BUTTON || this.#view.pickAt(sample.place) === null;
    const canSelect = selects && !documentStore.getState().activeTool && isFree;
    return canSelect ? { kind: "box", additive: sample.modifiers.shift } : { kind: "click" };
  }

  move(sample: PointerSample): void {
    const press = this.#press;
    if (!press) {
      if (sample.type === "pen" && this.#navigateAbove(sample)) return;
      this.#actions.hover(sample.place);
      return;
    }
    const { place } = sample;
    const moved = press.moved || dist2(place, press.sample.place) > DRAG_PX;
    const mode = moved ? this.#withChord(press, sample) : press.mode;
    this.#press = { ...press, last: place, moved, mode };
    if (!moved) return;
    const [dx, dy] = [place[0] - press.last[0], place[1] - press.last[1]];
    if (mode.kind === "navigate") mode.drag.moveBy(dx, dy);
    else if (mode.kind === "box") this.#actions.showBox({ from: press.sample.place, to: place }, false);
    else if (mode.kind === "handle") mode.drag.move(sample);
    this.#view.redraw();
  }

  /** A second button switches a mouse's drag, and letting it go switches back. */
  #withChord({ mode, navigation, preset, sample: { button, type } }: Press, sample: PointerSample): DragMode {
    if (mode.kind !== "navigate" || !navigation || type !== "mouse") return mode;
    const action = chordAction(preset, button, sample.buttons) ?? navigation;
    if (action === mode.drag.action) return mode;
    mode.drag.end();
    return { kind: "navigate", drag: new NavigationDrag(this.#view, action, sample.place) };
  }

  release(sample: PointerSample): void {
    const press = this.#press;
    // With two buttons down the browser reports only the last release.
    if (!press) return;
    this.#press = null;
    this.#endMode(press.mode);
    if (press.mode.kind === "handle") {
      if (!press.moved) press.mode.drag.click();
      return;
    }
    if (press.mode.kind === "box") {
      if (press.moved) this.#actions.finishBox(press.mode.additive);
      else this.#actions.cancelBox();
    }
    if (!press.moved) this.#click(press, sample);
  }

  #click({ sample: { button, modifiers, type }, byKey }: Press, { place, time }: PointerSample): void {
    if (button === RIGHT_BUTTON) this.#actions.openContextMenu(place);
    else if (button === MIDDLE_BUTTON) {
      if (!this.#middleClicks.click(place, time, type)) return;
      this.#middleClicks.forget();
      this.#actions.fitAll();
    } else if (button === LEFT_BUTTON) {
      const additive = modifiers.shift || (!byKey && this.#addsToSelection(type, place));
      this.#actions.click({ place, time, type, additive });
    }
  }

  /** A pen has no Shift key at hand: it collects, except after a step that left its own selection. */
  #addsToSelection(type: PointerSample["type"], place: Vec2): boolean {
    if (preferencesStore.getState().selectionExtension) return true;
    return type === "pen" && !documentStore.getState().selectionFromCommit() && this.#view.pickAt(place) !== null;
  }

  /** The system has taken the pointer away, or the user pressed Escape. */
  cancel(): void {
    const press = this.#press;
    this.#press = null;
    this.endPenHover();
    if (!press) return;
    this.#endMode(press.mode);
    if (press.mode.kind === "box") this.#actions.cancelBox();
  }

  /** A pen came down: the finger on a handle was its user's palm. */
  revertTouchDrag(): void {
    const press = this.#press;
    if (press?.sample.type !== "touch" || press.mode.kind !== "handle") return;
    press.mode.drag.revert?.();
    this.cancel();
  }

  /** Ends the drag of a handle as if there had been none; false when that can't be done. */
  revertHandleDrag(): boolean {
    const press = this.#press;
    if (press?.mode.kind !== "handle" || !press.moved || !press.mode.drag.revert) return false;
    press.mode.drag.revert();
    this.cancel();
    return true;
  }

  #endMode(mode: DragMode): void {
    if (mode.kind === "navigate" || mode.kind === "handle") mode.drag.end();
    this.#view.redraw();
  }

  /** Answers whether the pen navigates. */
  #navigateAbove({ place, modifiers }: PointerSample): boolean {
    const action = modifierDragAction(modifiers);
    const before = this.#penHover;
    let drag = before?.drag ?? null;
    if (drag && drag.action !== action) {
      drag.end();
      drag = null;
    }
    if (action && before) {
      drag ??= new NavigationDrag(this.#view, action, before.place);
      drag.moveBy(place[0] - before.place[0], place[1] - before.place[1]);
    }
    this.#penHover = { place, drag };
    return action !== null;
  }

  /** Where the pen comes back is no movement. */
  endPenHover(): void {
    this.#penHover?.drag?.end();
    this.#penHover = null;
  }
}
