import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import type { PointerSample, PointerType } from "./pointer-event.ts";

/** A click or a tap on the view. */
export interface ViewClick {
  readonly place: Vec2;
  readonly time: number;
  readonly type: PointerType;
  /** Adds to the selection. */
  readonly additive: boolean;
}

/** A handle in the user's hand. */
export interface HandleDrag {
  move(sample: PointerSample): void;
  end(): void;
  /** It was pressed and let go where it is. */
  click(): void;
  /** Puts the value back that the handle had; null where only the tool knows how. */
  readonly revert: (() => void) | null;
  readonly hidesGizmo: boolean;
}

/** A rectangle between two places on the page. */
export interface DraggedBox {
  readonly from: Vec2;
  readonly to: Vec2;
}

/** What presses on the view lead to, apart from moving the camera. */
export interface ViewActions {
  /** Null when there is nothing to drag under the pointer. */
  beginHandleDrag(sample: PointerSample): HandleDrag | null;
  click(click: ViewClick): void;
  openContextMenu(place: Vec2): void;
  showBox(box: DraggedBox, byTouch: boolean): void;
  finishBox(additive: boolean): void;
  cancelBox(): void;
  fitAll(): void;
  hover(place: Vec2): void;
  /** A press begins: what was open over the view closes. */
  dismiss(): void;
}
