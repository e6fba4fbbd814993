/** After the pen, a hand that touches the screen is still a writing one. */
const RECENT_PEN_MS = 600;
const PALM_SIZE_PX = 60;

/** Tells a resting palm from a finger. */
export class PalmRejector {
  #penTouches = false;
  #lastPenAt = -Infinity;
  #penSeen = false;

  notePen(phase: "down" | "move" | "up", time: number): void {
    this.#penSeen = true;
    this.#lastPenAt = Math.max(this.#lastPenAt, time);
    if (phase !== "move") this.#penTouches = phase === "down";
  }

  /** A pen was used on this device before. */
  assumePenSeen(): void {
    this.#penSeen = true;
  }

  /** Whether a touch that begins now is a palm; its size is the larger side of the touched area, in pixels. */
  isPalm(time: number, sizePx: number): boolean {
    return this.#penTouches || time - this.#lastPenAt < RECENT_PEN_MS || (this.#penSeen && sizePx > PALM_SIZE_PX);
  }
}

/** The one of the page: a pen that draws in one place makes the hand beside it a palm everywhere. */
export const palmRejector = new PalmRejector();
