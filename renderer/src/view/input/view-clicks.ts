import type { Vec2 } from "#foundation/math/vec2.ts";
import { selectionItemsEqual, type SelectionItem } from "#foundation/selection/selection-item.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";

import { isHandle, pickedItem } from "../picking/picked-item.ts";
import { selectionKey } from "../picking/selection-key.ts";

import type { CameraOrder } from "./camera-command.ts";
import { DoubleClicks } from "./double-click.ts";
import type { PointerSample } from "./pointer-event.ts";
import type { TouchActions } from "./touch-input.ts";
import type { DraggedBox, HandleDrag, ViewClick } from "./view-actions.ts";
import type { ViewPort } from "./view-port.ts";

const STEP_NAMES = { undo: "Undo", redo: "Redo" } as const;

/** What clicks ask of the window around the view. */
export interface ViewWindow {
  obey(order: CameraOrder): void;
  openContextMenu(place: Vec2, target: SelectionItem | null): void;
}

/** What clicks, taps and boxes do to the selection and the running tool. */
export class ViewClicks implements TouchActions {
  readonly #view: ViewPort;
  readonly #window: ViewWindow;
  readonly #doubleClicks = new DoubleClicks();
  #hoverPlace: Vec2 | null = null;

  constructor(view: ViewPort, window: ViewWindow) {
    this.#view = view;
    this.#window = window;
  }

  dismiss(): void {}

  beginHandleDrag(_sample: PointerSample): HandleDrag | null {
    return null;
  }

  hover(place: Vec2): void {
    this.#hoverPlace = place;
  }

  /** Called before each picture, so that a fast pointer costs one look into the picture. */
  updateHover(): void {
    const place = this.#hoverPlace;
    if (!place) return;
    this.#hoverPlace = null;
    const target = this.#view.pickAt(place);
    const handle = isHandle(target) ? target : null;
    const { hoveredHandle } = this.#view.marks.getState();
    const isSame = hoveredHandle && handle && selectionKey(hoveredHandle) === selectionKey(handle);
    if (hoveredHandle !== handle && !isSame) {
      this.#view.marks.setState({ hoveredHandle: handle });
      this.#view.redraw();
    }
    documentStore.getState().setHover(pickedItem(target, false));
  }

  click({ place, time, type, additive }: ViewClick): void {
    const isDouble = this.#doubleClicks.click(place, time, type);
    const item = pickedItem(this.#view.pickAt(place), isDouble);
    const state = documentStore.getState();
    if (item) state.select(item, { additive });
    else if (!additive) state.clearSelection();
  }

  doubleTap(place: Vec2, time: number): void {
    const target = this.#view.pickAt(place);
    const isFree = documentStore.getState().activeTool === null;
    if (isFree && (target === null || target.kind === "face")) {
      this.#doubleClicks.forget();
      this.#window.obey(target ? { ...target, kind: "lookAtFace" } : { kind: "fitAll" });
    } else this.click({ place, time, type: "touch", additive: true });
  }

  fitAll(): void {
    this.#window.obey({ kind: "fitAll" });
  }

  openContextMenu(place: Vec2): void {
    const target = pickedItem(this.#view.pickAt(place), false);
    const state = documentStore.getState();
    // The menu is about what was clicked, or about all that is selected with it.
    const isSelected = state.selection.some((item) => target && selectionItemsEqual(item, target));
    if (!isSelected) state.setSelection(target ? [target] : []);
    this.#window.openContextMenu(place, target);
  }

  openTouchMenu(place: Vec2): void {
    this.openContextMenu(place);
  }

  showBox(_box: DraggedBox, _byTouch: boolean): void {}
  finishBox(_additive: boolean): void {}
  cancelBox(): void {}

  step(direction: "undo" | "redo"): void {
    const state = documentStore.getState();
    const command = findCommand(`edit.${direction}`);
    if (!command) return;
    const { enabled, reason = `Nothing to ${direction}.` } = command.availability(state);
    if (enabled) command.run(state);
    notify(enabled ? STEP_NAMES[direction] : reason);
  }
}
