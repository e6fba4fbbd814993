/*
 * Repeats picked geometry along one or two directions or around a centre. The state moves from
 * `geometry`, where clicks collect `ids`, to `place`, where a click or a typed spacing makes the
 * copies. With two directions the first placement is only stored in `first`, and the second makes
 * the edit. `placed` ends a successful gesture by emptying the picks and returning to `geometry`,
 * while counts and angle stay. The preview builds its copies with the same functions as the step.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { circularSketchPattern, isPatternAngle } from "#foundation/sketch-edit/copy/circular-pattern.ts";
import {
  isPatternCount,
  linearSketchPattern,
  MAX_PATTERN_INSTANCES,
  type PatternDirection,
} from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { patternDirection, selectionAnchor } from "#foundation/sketch-edit/copy/pattern-direction.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import { typedSize } from "./next-place.ts";
import { PATTERN_KIND_NAMES, patternRow } from "./pattern-rows.ts";
import { pickGeometry, pickingRows, withHovered } from "./picked-geometry.ts";
import type { SketchToolKind, SketchToolOption, ToolStep } from "./sketch-tool-kind.ts";
import { previewOfEdit } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

export interface PatternTool {
  readonly kind: "pattern";
  readonly mode: "linear" | "circular";
  /**
   * Emptied once the copies are made. While it holds something, the tool has pending input.
   */
  readonly ids: readonly string[];
  /** Whether the next click picks geometry or places its copies. */
  readonly step: "geometry" | "place";
  readonly count: number;
  /** Of a circular pattern, from the first instance to the last, in degrees. */
  readonly angle: number;
  readonly directions: 1 | 2;
  /** Along the second direction. */
  readonly count2: number;
  /** Placed while the second direction is still open. */
  readonly first: PatternDirection | null;
}

const NOTHING_TO_PATTERN = "Nothing to pattern: select curves or points first.";

const modes = toolModes<PatternTool>({
  label: "Type",
  ariaLabel: "Pattern type",
  names: PATTERN_KIND_NAMES,
  cleared: { first: null },
});

export const patternTool: SketchToolKind<PatternTool> = {
  label: "Pattern",
  command: {
    id: "sketch.pattern",
    label: "Sketch Pattern",
    shortcut: "N",
    keywords: ["array", "repeat", "linear", "circular", "copies"],
  },
  place: "more",
  // Geometry selected beforehand skips the picking, and the first click places the copies.
  start: (ids) => ({
    kind: "pattern",
    mode: "linear",
    ids,
    step: ids.length > 0 ? "place" : "geometry",
    count: 3,
    angle: 360,
    directions: 1,
    count2: 2,
    first: null,
  }),
  // The picks, the step and a half-placed direction are left out, as they belong to one gesture.
  kept: ({ mode, count, angle, directions, count2 }) => ({ mode, count, angle, directions, count2 }),
  hasPendingInput: ({ ids }) => ids.length > 0,
  withOption,
  summary: modes.summary,

  // Only a linear pattern being placed has an anchor; a circular one takes its centre from the
  // click.
  anchor(sketch, { mode, step, ids }) {
    const pos = mode === "linear" && step === "place" ? selectionAnchor(sketch, ids) : undefined;
    return pos && { pos };
  },

  step(sketch, tool, event) {
    // Handled before the step is looked at, so a count can be typed while geometry is still being
    // picked. Spacing goes on, because it places the copies.
    if (event.type === "value" && event.field !== "spacing") return withTyped(tool, event.field, event.value);
    if (tool.step === "geometry") return { tool: pickGeometry(tool, event, "place") };
    if (event.type === "finish") return { tool };
    if (tool.mode === "circular") {
      if (event.type !== "click") return { tool };
      return placed(tool, circularSketchPattern(sketch, tool.ids, tool.count, event.snap, tool.angle));
    }
    const typed = typedSize(event, "spacing");
    // A click takes the spacing from the pointer, while a typed spacing replaces it and the
    // pointer still gives the direction.
    const direction = event.type === "click" || typed ? directionTo(sketch, tool, event.snap.pos, typed) : undefined;
    if (!direction || direction.spacing < MIN_SKETCH_SIZE) return { tool };
    // No edit yet: the first of two directions is kept in the state until the second is placed.
    if (tool.directions === 2 && !tool.first) return { tool: { ...tool, first: direction } };
    // The counts are checked one by one when they are set, so their product needs its own check:
    // two allowed counts can still make too large a grid. The state is left as it is, so lowering
    // a count is enough to go on.
    if (tool.first && tool.count * tool.count2 > MAX_PATTERN_INSTANCES) {
      return { tool, notice: `At most ${MAX_PATTERN_INSTANCES} instances per pattern.` };
    }
    // With a first direction placed, the likely reason for no edit is that both run along the same
    // line; otherwise there was nothing to copy.
    const refusal = tool.first ? "Place the second direction across the first one." : NOTHING_TO_PATTERN;
    return placed(tool, linearPattern(sketch, tool, direction), refusal);
  },

  preview(sketch, tool, { snap, hover }) {
    const { ids, count, angle } = tool;
    if (tool.step === "geometry") return { highlight: withHovered(ids, hover) };
    const chip = (field: string, value: number) => ({ field, value, at: snap.pos, awaitsClick: field !== "spacing" });
    if (tool.mode === "circular") {
      const copies = previewOfEdit(sketch, circularSketchPattern(sketch, ids, count, snap, angle));
      return { ...copies, points: [snap.pos], highlight: ids, chips: [chip("count", count), chip("angle", angle)] };
    }
    // May be undefined. Then no copies are shown and the spacing chip reads 0.
    const direction = directionTo(sketch, tool, snap.pos);
    return {
      ...previewOfEdit(sketch, direction && linearPattern(sketch, tool, direction)),
      highlight: ids,
      chips: [
        tool.first ? chip("count2", tool.count2) : chip("count", count),
        chip("spacing", direction?.spacing ?? 0),
      ],
    };
  },

  options(tool, actions) {
    const row = (field: "count" | "count2" | "angle") => patternRow(field, tool[field], actions.setOption);
    const directions: ToolOption = {
      kind: "choice",
      id: "directions",
      label: "Directions",
      ariaLabel: "Pattern directions",
      value: String(tool.directions),
      options: [
        { value: "1", label: "One" },
        { value: "2", label: "Two" },
      ],
      // The choice row works with strings, but `withOption` accepts only the numbers 1 and 2.
      onChange: (value) => actions.setOption({ directions: Number(value) }),
    };
    const linear = tool.directions === 2 ? [directions, row("count2")] : [directions];
    return [
      ...modes.options(tool, actions),
      row("count"),
      ...(tool.mode === "circular" ? [row("angle")] : linear),
      ...pickingRows(tool, "Next: place", actions.next),
    ];
  },

  prompt({ step, mode, directions, first }) {
    if (step === "geometry") return "Click the curves to repeat, then Next.";
    if (mode === "circular") return "Click the centre of the pattern.";
    if (directions === 1) return "Click where the last copy goes, or type the spacing.";
    return `${first ? "Second" : "First"} direction: click where its last copy goes, or type the spacing.`;
  },
};

/**
 * An option left out becomes `NaN`, which has to fail its check. Spreading the resulting `false`
 * adds nothing, so that field keeps its value. Choosing the number of directions also drops a
 * first direction already placed, as the gesture starts over with it.
 */
function withOption(tool: PatternTool, option: SketchToolOption): PatternTool {
  const { count = NaN, count2 = NaN, angle = NaN, directions } = option;
  return {
    ...modes.withOption(tool, option),
    ...(isPatternCount(count) && { count: Math.round(count) }),
    ...(isPatternCount(count2) && { count2: Math.round(count2) }),
    ...(isPatternAngle(angle) && { angle }),
    ...((directions === 1 || directions === 2) && { directions, first: null }),
  };
}

/**
 * Takes a number typed at the pointer. An angle that does not fit, or one typed for a linear
 * pattern, changes nothing, while a refused count gives a notice.
 */
function withTyped(tool: PatternTool, field: string, value: number): ToolStep<PatternTool> {
  if (field === "angle")
    return { tool: tool.mode === "circular" && isPatternAngle(value) ? { ...tool, angle: value } : tool };
  if (field !== "count" && field !== "count2") return { tool };
  // Rounded before the check, so 2.4 is judged and stored as 2.
  const count = Math.round(value);
  return isPatternCount(count) ? { tool: { ...tool, [field]: count } } : { tool, notice: "Use 2 to 200 instances." };
}

/**
 * Once `first` is set, the pointer is placing the second direction, so its distance is read with
 * `count2` instead of `count`.
 */
const directionTo = (sketch: Sketch, { ids, count, count2, first }: PatternTool, pointer: Vec2, spacing?: number) =>
  patternDirection(sketch, ids, pointer, first ? count2 : count, spacing);

/**
 * Without an edit the whole state survives along with the notice, so the user can simply try
 * another place.
 */
const placed = (tool: PatternTool, edit: SketchEdit | undefined, notice = NOTHING_TO_PATTERN): ToolStep<PatternTool> =>
  edit ? { tool: { ...tool, ids: [], step: "geometry", first: null }, edit } : { tool, notice };

/** Nothing when a second direction runs along the first. */
const linearPattern = (
  sketch: Sketch,
  { ids, count, count2, first }: PatternTool,
  direction: PatternDirection,
): SketchEdit | undefined =>
  first
    ? linearSketchPattern(sketch, ids, { ...first, count }, { ...direction, count: count2 })
    : linearSketchPattern(sketch, ids, { ...direction, count });
