import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { type PointerType } from "./pointer-event.ts";

const LONGEST_PAUSE_MS = 400;
const REACH_PX: Readonly<Record<PointerType, number>> = { mouse: 8, pen: 8, touch: 24 };

/** Tells second clicks from first ones. */
export class DoubleClicks {
  #last: { readonly time: number; readonly place: Vec2 } | null = null;

  /** Answers whether the click completes a double click. */
  click(place: Vec2, time: number, type: PointerType): boolean {
    const last = this.#last;
    this.#last = { time, place };
    return last !== null && time - last.time < LONGEST_PAUSE_MS && dist2(place, last.place) < REACH_PX[type];
  }

  forget(): void {
    this.#last = null;
  }
}
