/*
 * Draws straight and arc slots from a series of clicks and typed values, ending with the width. No
 * counter tracks the progress: step, preview and prompt each look for the first place that is
 * still null, so the three have to test them in the same order. Step and preview build the slot
 * through the same function, the preview on an empty sketch. A finished slot clears the gesture
 * and keeps the mode.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addArcSlotShape } from "#foundation/sketch-edit/shapes/arc-slot.ts";
import { arcPreview, isCounterClockwise } from "#foundation/sketch-edit/shapes/arc.ts";
import { pointToward } from "#foundation/sketch-edit/shapes/pointer-offset.ts";
import { addSlotShape, slotHalfWidthAt } from "#foundation/sketch-edit/shapes/slot.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { PlacedPoint, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";

import { keepDirection } from "./keep-direction.ts";
import { nextPlace, typedSize } from "./next-place.ts";
import type { SketchToolEvent, ToolSnap } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { circlePolyline, previewOfEdit, rubberBand } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

/**
 * The places are filled in order, and the third only in arc mode. Its turn is fixed by that click,
 * so moving the pointer for the width afterwards can't flip the arc.
 */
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
  /** What gave a straight slot its direction. */
  readonly direction: ToolSnap | null;
}

const NO_GESTURE = { first: null, second: null, third: null, length: null, direction: null };

export const slotTool: SketchToolKind<SlotTool> = {
  label: "Slot",
  command: { id: "sketch.slot", shortcut: "U", keywords: ["oblong", "arc slot", "obround", "long hole"], draws: true },
  place: "more",
  start: () => ({ kind: "slot", mode: "straight", ...NO_GESTURE }),
  kept: ({ mode }) => ({ mode }),
  // The first centre is enough, since all later input builds on it.
  hasPendingInput: ({ first }) => first !== null,
  // Once the second place is set, the pointer gives an arc's end or a width, and neither is drawn
  // as a line from the first centre.
  anchor: (_sketch, { first, second }) => (first && !second ? first : undefined),
  ...toolModes<SlotTool>({
    label: "Shape",
    ariaLabel: "Slot mode",
    names: { straight: "Straight", arc: "Arc" },
    cleared: NO_GESTURE,
  }),

  step(sketch, tool, event, { construction }) {
    const { mode, first, second, third } = tool;
    if (!first) return { tool: event.type === "click" ? { ...tool, first: event.snap } : tool };
    if (!second) {
      // Only a straight slot names a quantity here; the preview offers no chip for an arc's radius
      // either.
      const next = nextPlace(sketch, first.pos, event, mode === "straight" ? "length" : undefined);
      // Ruling out Enter also narrows the event, as the next line reads a snap that a finish
      // doesn't have.
      if (!next || event.type === "finish") return { tool };
      return { tool: { ...tool, second: next.place, length: next.typed, direction: event.snap } };
    }
    if (mode === "arc" && !third) {
      if (event.type !== "click") return { tool };
      // Just the direction from the centre counts. With the centre at (0, 0) and the start at (10,
      // 0), a click at (20, 0) is brought back to (10, 0), falls on the start and leaves the tool
      // as it was.
      const { pos } = event.snap;
      // Both ends in one place would make no arc.
      const isOnStart = dist2(pointToward(first.pos, pos, dist2(first.pos, second.pos)), second.pos) < MIN_SKETCH_SIZE;
      return {
        tool: isOnStart ? tool : { ...tool, third: { pos, ccw: isCounterClockwise(first.pos, second.pos, pos) } },
      };
    }
    const halfWidth = slotHalfWidth(tool, event);
    if (halfWidth === undefined) return { tool };
    const edit = slotEdit(sketch, tool, halfWidth, { construction, width: typedSize(event, "width") });
    // Both centres are set by now, so it is the arc's radius that slotEdit refuses. The gesture
    // stays, and a smaller width can follow.
    if (!edit) return { tool, notice: "The slot is wider than its arc radius allows." };
    return { tool: { ...tool, ...NO_GESTURE }, edit };
  },

  preview(_sketch, tool, { snap: { pos } }) {
    const { mode, first, second, third } = tool;
    if (!first) return { points: [pos] };
    if (!second) {
      if (mode === "straight") return rubberBand(first.pos, pos, "length");
      // The next click fixes the radius, so the whole circle through the pointer is shown.
      return { curves: [circlePolyline(first.pos, dist2(first.pos, pos))], points: [first.pos, pos] };
    }
    if (mode === "arc" && !third) {
      const end = pointToward(first.pos, pos, dist2(first.pos, second.pos));
      // Swapping the ends for a clockwise turn hands them over in counter-clockwise order either
      // way.
      const [from, to] = isCounterClockwise(first.pos, second.pos, pos) ? [second.pos, end] : [end, second.pos];
      return { curves: [sampleCurve(arcPreview(first.pos, from, to))], points: [first.pos, second.pos] };
    }
    // Measured without the lower limit of slotHalfWidth, because the chip has to show a value even
    // when the pointer is on the centre line.
    const halfWidth = slotHalfWidthAt({ mode, first: first.pos, second: second.pos }, pos);
    const chips = [{ field: "width", value: 2 * halfWidth, at: pos }];
    // Below the smallest size a click makes nothing, so no outline is drawn.
    if (halfWidth < MIN_SKETCH_SIZE / 2) return { points: [pos], chips };
    // An arc slot that is too wide yields no edit: the outline vanishes and the chip remains.
    return { ...previewOfEdit(EMPTY_SKETCH, slotEdit(EMPTY_SKETCH, tool, halfWidth, {})), chips };
  },

  prompt({ mode, first, second, third }) {
    const isArc = mode === "arc";
    if (!first) return isArc ? "Click the arc centre." : "Click the first centre.";
    if (!second) return isArc ? "Click the start of the slot." : "Click the second centre or type the centre distance.";
    return isArc && !third ? "Click the end of the slot." : "Click to set the width or type it.";
  },
};

/** Nothing for one so wide that it would reach the centre of its arc. */
function slotEdit(
  sketch: Sketch,
  { first, second, third, length, direction }: SlotTool,
  halfWidth: number,
  options: { readonly construction?: boolean; readonly width?: number | undefined },
): SketchEdit | undefined {
  // The distance between the two places is the arc's radius. At a radius of 10, half a width of
  // 9.9 passes and 10 doesn't; the small margin also refuses values that fall short of the radius
  // by mere rounding.
  if (!first || !second || (third && halfWidth >= dist2(first.pos, second.pos) - 1e-6)) return undefined;
  const composer = new SketchComposer(sketch);
  const curves = third
    ? addArcSlotShape(composer, first, second, third.pos, halfWidth, third.ccw, options)
    : addSlotShape(composer, first, second, halfWidth, { ...options, length: length ?? undefined });
  // Step stores a direction for arcs too, so the third place has to be checked here.
  if (direction && !third) keepDirection(composer, curves[0], direction);
  return composer.result(curves);
}

/** Half the typed width, or the pointer's distance from the slot's centre line or arc; nothing for a slip of the hand. */
export function slotHalfWidth({ mode, first, second }: SlotTool, event: SketchToolEvent): number | undefined {
  // Also covers a finish, which carries neither a value nor a snap.
  if (!first || !second || event.type === "finish") return undefined;
  if (event.type === "value" && event.field !== "width") return undefined;
  const halfWidth =
    event.type === "value"
      ? event.value / 2
      : slotHalfWidthAt({ mode, first: first.pos, second: second.pos }, event.snap.pos);
  // Half is compared with half, and the limit itself is accepted. For centres at (0, 0) and (10,
  // 0), a click at (6, -8) gives 8 for a straight slot; for an arc it lies on the radius of 10,
  // which gives 0 and so nothing.
  return halfWidth >= MIN_SKETCH_SIZE / 2 ? halfWidth : undefined;
}
