import type { PointerSample } from "#view/input/pointer-event.ts";

export interface SketchPointer extends PointerSample {
  /** From 0 to 1. */
  readonly pressure: number;
  /** The larger side of the touched area, in pixels. */
  readonly sizePx: number;
}

/** What a pointer does from its press on. */
export interface Gesture {
  /** Gets every sample since the last call, the newest last. May answer the gesture that it turns into. */
  move(pointer: SketchPointer, trail: readonly SketchPointer[]): Gesture | void;
  release(pointer: SketchPointer): void;
  /** The pointer was taken away. */
  cancel(): void;
}

/** A press that moves further is a drag. */
export const DRAG_THRESHOLD_PX = 3;
