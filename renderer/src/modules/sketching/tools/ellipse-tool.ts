/*
 * Draws an ellipse or a part of one in up to five clicks: centre, end of the long axis, length of
 * the short one and, for an arc, its start and end. Each step fills the next empty field of the
 * state, and the first field that is null tells which one is due; preview and prompt read the same
 * order. The sketch changes once, when done builds the shape and clears the gesture.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import {
  addEllipseShape,
  ellipseAngleOfPoint,
  sampleEllipse,
  type EllipseRange,
} from "#foundation/sketch-edit/shapes/ellipse.ts";
import { offsetFromLine } from "#foundation/sketch-edit/shapes/pointer-offset.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import { nextPlace, typedSize } from "./next-place.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { rubberBand } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

export interface EllipseTool {
  readonly kind: "ellipse";
  readonly mode: "full" | "arc";
  readonly center: PlacedPoint | null;
  /** The end of the long axis. */
  readonly major: PlacedPoint | null;
  /** Half the short axis. */
  readonly minor: number | null;
  /** Where an arc starts, as the ellipse's own angle in radians. */
  readonly start: number | null;
  /** The half axes as typed; they become dimensions. */
  readonly majorValue: number | null;
  /**
   * Kept for an arc, which has two more clicks to go; a full ellipse passes its typed value
   * straight on.
   */
  readonly minorValue: number | null;
}

/**
 * What start, a change of mode and the end of a gesture all reset. The mode is left out, so it
 * stays for the next ellipse.
 */
const NO_GESTURE = { center: null, major: null, minor: null, start: null, majorValue: null, minorValue: null };

/** Ends of an arc that are closer are one, in radians. */
const SAME_ANGLE = 0.001;

export const ellipseTool: SketchToolKind<EllipseTool> = {
  label: "Ellipse",
  command: { id: "sketch.ellipse", shortcut: "Y", keywords: ["oval", "elliptical arc"], draws: true },
  place: "more",
  start: () => ({ kind: "ellipse", mode: "full", ...NO_GESTURE }),
  kept: ({ mode }) => ({ mode }),
  hasPendingInput: ({ center }) => center !== null,
  // The centre is an anchor just while the long axis is being placed; later clicks have none.
  anchor: (_sketch, { center, major }) => (center && !major ? center : undefined),
  ...toolModes<EllipseTool>({
    label: "Shape",
    ariaLabel: "Ellipse mode",
    names: { full: "Ellipse", arc: "Elliptical arc" },
    cleared: NO_GESTURE,
  }),

  step(sketch, tool, event, { construction }) {
    const { center, major, minor, start } = tool;
    if (!center) return { tool: event.type === "click" ? { ...tool, center: event.snap } : tool };
    if (!major) {
      const next = nextPlace(sketch, center.pos, event, "major");
      return { tool: next ? { ...tool, major: next.place, majorValue: next.typed } : tool };
    }
    // The arc is left out for a whole ellipse. Typed half axes go along as values, others as
    // undefined.
    const done = (minorRadius: number, minorValue: number | undefined, arc?: EllipseRange) => {
      const composer = new SketchComposer(sketch);
      const options = { construction, arc, majorValue: tool.majorValue ?? undefined, minorValue };
      const id = addEllipseShape(composer, center, major, minorRadius, options);
      return { tool: { ...tool, ...NO_GESTURE }, edit: composer.result([id]) };
    };
    if (minor === null) {
      const typed = typedSize(event, "minor");
      // A click counts by its distance from the line of the long axis, on whichever side it lies
      // and however far along.
      const radius = event.type === "click" ? Math.abs(offsetFromLine(center.pos, major.pos, event.snap.pos)) : typed;
      if (radius === undefined || radius < MIN_SKETCH_SIZE / 2) return { tool };
      // A typed length is compared as it was typed: the distance between the two places can be a
      // rounding error short of it, and equal axes would be refused.
      if (radius > (tool.majorValue ?? dist2(center.pos, major.pos))) {
        return { tool, notice: "The second axis must not be longer than the first: draw the longer axis first." };
      }
      return tool.mode === "arc"
        ? { tool: { ...tool, minor: radius, minorValue: typed ?? null } }
        : done(radius, typed);
    }
    if (event.type !== "click") return { tool };
    // This is the ellipse's own angle, which is why the short axis has to be known before an arc
    // can start.
    const angle = ellipseAngleOfPoint(center.pos, major.pos, minor, event.snap.pos);
    if (start === null) return { tool: { ...tool, start: angle } };
    // The sine of half the difference is zero at 0 and at a full turn alike. Angles of 0.0002 and
    // 2π - 0.0002 lie 0.0004 apart across the turn, and the sine is 0.0002, below the limit of
    // 0.0005.
    const isOnStart = Math.abs(Math.sin((angle - start) / 2)) < SAME_ANGLE / 2;
    return isOnStart ? { tool } : done(minor, tool.minorValue ?? undefined, [start, angle]);
  },

  preview(_sketch, { center, major, minor, start }, { snap: { pos } }) {
    if (!center) return { points: [pos] };
    if (!major) {
      return { ...rubberBand(center.pos, pos), chips: [{ field: "major", value: dist2(center.pos, pos), at: pos }] };
    }
    if (minor === null) {
      // Capped at the long axis, so the preview stops growing where a click would bring the
      // notice. The curve below gets at least 0.001, as a pointer on the axis gives 0.
      const value = Math.min(Math.abs(offsetFromLine(center.pos, major.pos, pos)), dist2(center.pos, major.pos));
      return {
        curves: [sampleEllipse(center.pos, major.pos, Math.max(value, 0.001))],
        points: [center.pos, major.pos],
        chips: [{ field: "minor", value, at: pos }],
      };
    }
    const end = ellipseAngleOfPoint(center.pos, major.pos, minor, pos);
    // Until the start is set, both ends of the range are at the pointer.
    return { curves: [sampleEllipse(center.pos, major.pos, minor, [start ?? end, end])], points: [center.pos] };
  },

  prompt({ center, major, minor, start }) {
    if (!center) return "Click the centre.";
    if (!major) return "Click the end of the first axis or type its radius.";
    if (minor === null) return "Click to set the second axis or type its radius.";
    return start === null ? "Click where the arc starts." : "Click where the arc ends.";
  },
};
