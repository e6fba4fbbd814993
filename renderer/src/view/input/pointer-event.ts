import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Modifiers } from "#foundation/viewing/input/navigation.ts";

export type PointerType = "mouse" | "pen" | "touch";

/** A press, move or release of a pointer over the view. */
export interface PointerSample {
  readonly id: number;
  readonly type: PointerType;
  /** In logical pixels of the page. */
  readonly place: Vec2;
  /** The button that changed. */
  readonly button: number;
  /** The set of buttons that are held: 1 left, 2 right, 4 middle. */
  readonly buttons: number;
  readonly modifiers: Modifiers;
  /** In milliseconds. */
  readonly time: number;
}
