import type { PointerSample } from "./pointer-event.ts";

/** After the pen, a hand that touches the screen is still a writing one. */
const RECENT_PEN_MS = 600;
const PALM_SIZE_PX = 60;

type Contact = Pick<PointerSample, "id" | "time"> & {
  /** The larger side of the touched area, in pixels. */
  readonly sizePx: number;
};

/** Tells a resting palm from a finger. */
export class PalmRejector {
  #penTouches = false;
  #lastPenAt = -Infinity;
  #penSeen = false;
  readonly #rejected = new Set<number>();

  notePen(phase: "down" | "move" | "up", time: number): void {
    this.#penSeen = true;
    this.#lastPenAt = Math.max(this.#lastPenAt, time);
    if (phase !== "move") this.#penTouches = phase === "down";
  }

  /** A pen was used on this device before. */
  assumePenSeen(): void {
    this.#penSeen = true;
  }

  /** Answers whether the touch is a palm, which it stays until it ends. */
  touchDown({ id, time, sizePx }: Contact): boolean {
    const isPalm =
      this.#penTouches || time - this.#lastPenAt < RECENT_PEN_MS || (this.#penSeen && sizePx > PALM_SIZE_PX);
    if (isPalm) this.#rejected.add(id);
    return isPalm;
  }

  isRejected(id: number): boolean {
    return this.#rejected.has(id);
  }

  touchUp(id: number): void {
    this.#rejected.delete(id);
  }
}

/** The one of the page: a pen that draws in one place makes the hand beside it a palm everywhere. */
export const palmRejector = new PalmRejector();
