import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { slotHalfWidthAt } from "#foundation/sketch-edit/shapes/slot.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import type { SketchToolEvent } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface SlotTool {
  readonly kind: "slot";
  readonly mode: "straight" | "arc";
  /** The centre of the first end, or of the arc. */
  readonly first: PlacedPoint | null;
  /** The centre of the second end, or where the arc starts. */
  readonly second: PlacedPoint | null;
  /** The direction in which the arc ends, and the way it turns there. */
  readonly third: { readonly pos: Vec2; readonly ccw: boolean } | null;
  /** As typed. */
  readonly length: number | null;
}

export const slotTool: SketchToolKind<SlotTool> = {
  start: () => ({ kind: "slot", mode: "straight", first: null, second: null, third: null, length: null }),
  hasPendingInput: ({ first }) => first !== null,
};

/** Half the typed width, or the pointer's distance from the slot's centre line or arc; nothing for a slip of the hand. */
export function slotHalfWidth({ mode, first, second }: SlotTool, event: SketchToolEvent): number | undefined {
  if (!first || !second || event.type === "finish") return undefined;
  if (event.type === "value" && event.field !== "width") return undefined;
  const halfWidth =
    event.type === "value"
      ? event.value / 2
      : slotHalfWidthAt({ mode, first: first.pos, second: second.pos }, event.snap.pos);
  return halfWidth >= MIN_SKETCH_SIZE / 2 ? halfWidth : undefined;
}
