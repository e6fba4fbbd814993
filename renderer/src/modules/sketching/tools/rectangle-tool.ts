/*
 * Draws rectangles from two corners, from a centre and a corner, or from a base line and a height.
 * `step` stores the first place itself, then hands over to `uprightStep` for the two level modes
 * or to `turnedStep` for the one that may turn. Typed sizes are kept in the state until the shape
 * is complete and then passed on with it. A finished shape resets the state to `FRESH` except for
 * the mode, and its edit goes through `beginOnEdge`.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addRectangleShape, threePointRectangle } from "#foundation/sketch-edit/shapes/rectangle.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { beginOnEdge } from "./begin-on-edge.ts";
import { nextPlace, placeAt, typedSize } from "./next-place.ts";
import type { SketchToolEvent } from "./sketch-tool-event.ts";
import type { SketchToolKind, ToolStep } from "./sketch-tool-kind.ts";
import { closedPolyline, rubberBand, spanChip } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

export interface RectangleTool {
  readonly kind: "rectangle";
  readonly mode: "corner" | "center" | "threePoint";
  /** A corner, or the centre. */
  readonly first: PlacedPoint | null;
  /** The other end of the base line of one that may turn. */
  readonly second: PlacedPoint | null;
  /** As typed; they become dimensions. */
  readonly width: number | null;
  readonly height: number | null;
}

const FRESH: RectangleTool = {
  kind: "rectangle",
  mode: "corner",
  first: null,
  second: null,
  width: null,
  height: null,
};

export const rectangleTool: SketchToolKind<RectangleTool> = {
  label: "Rectangle",
  command: { id: "sketch.rectangle", shortcut: "R", keywords: ["rect", "box profile"], draws: true },
  place: "shapes",
  start: () => FRESH,
  kept: ({ mode }) => ({ mode }),
  hasPendingInput: ({ first }) => first !== null,
  // A corner pulled level with the first one would leave no height: a long strip could not be drawn.
  anchor: (_sketch, { mode, first }) => (first && mode === "threePoint" ? { pos: first.pos } : undefined),
  ...toolModes<RectangleTool>({
    label: "Mode",
    ariaLabel: "Rectangle mode",
    names: { corner: "2 corners", center: "Centre", threePoint: "3 points" },
    cleared: { first: null, second: null },
  }),

  step(sketch, tool, event, settings) {
    if (event.type === "finish") return { tool };
    // A size typed before the first place is ignored, as there is nothing to measure from.
    if (!tool.first) return { tool: event.type === "click" ? { ...tool, first: event.snap } : tool };
    const drawn = tool.mode === "threePoint" ? turnedStep : uprightStep;
    const step = drawn(sketch, tool, tool.first, event, settings.construction);
    return step.edit ? { ...step, edit: beginOnEdge(step.edit, settings) } : step;
  },

  preview(_sketch, tool, { snap: { pos } }) {
    const { mode, first, second, width, height } = tool;
    if (!first) return { points: [pos] };
    if (mode !== "threePoint") {
      const corners = uprightCorners(tool, first.pos, pos);
      const chips = [
        { ...spanChip("width", corners[0], corners[1]), typed: width !== null, awaitsClick: height === null },
        { ...spanChip("height", corners[1], corners[2]), typed: height !== null, awaitsClick: width === null },
      ];
      return { curves: [closedPolyline(corners)], points: corners, chips };
    }
    if (!second) return rubberBand(first.pos, pos, "width");
    // Undefined when the three places make no rectangle. The preview then falls back to the base
    // line alone, with a height of zero.
    const corners = threePointRectangle(first.pos, second.pos, pos);
    const chips = [spanChip("height", second.pos, corners?.[2] ?? second.pos)];
    return { curves: [corners ? closedPolyline(corners) : [first.pos, second.pos]], points: corners ?? [pos], chips };
  },

  prompt({ mode, first, second }) {
    if (mode === "threePoint") {
      if (!first) return "Click the start of the base line.";
      return second ? "Click to set the height or type it." : "Click the end of the base line or type its width.";
    }
    if (first) return "Click the opposite corner or type width and height.";
    return mode === "center" ? "Click the centre." : "Click the first corner.";
  },
};

/**
 * Enter is dealt with before either step runs, and `first` is passed by itself because it is known
 * to be set by then.
 */
type Step = (
  sketch: Sketch,
  tool: RectangleTool,
  first: PlacedPoint,
  event: Exclude<SketchToolEvent, { type: "finish" }>,
  construction: boolean,
) => ToolStep<RectangleTool>;

/**
 * A size typed now wins over one typed earlier, and what is still open comes from the pointer.
 * Typing a width of 40 only stores it; typing a height of 20 after that draws the rectangle
 * without another click.
 */
const uprightStep: Step = (sketch, tool, first, event, construction) => {
  const width = typedSize(event, "width") ?? tool.width ?? undefined;
  const height = typedSize(event, "height") ?? tool.height ?? undefined;
  const sized = { ...tool, width: width ?? null, height: height ?? null };
  if (event.type === "value") {
    if (!typedSize(event, "width") && !typedSize(event, "height")) return { tool };
    // One size alone is not enough, so it waits in the state for the other or for a click.
    if (!width || !height) return { tool: sized };
  }
  const [a, b, c, d] = uprightCorners(sized, first.pos, event.snap.pos);
  // Typed sizes are tested as given and open ones as measured: `a` to `b` is the width, `a` to `d`
  // the height.
  if (Math.min(width ?? dist2(a, b), height ?? dist2(a, d)) < MIN_SKETCH_SIZE) return { tool };

  const isCentred = tool.mode === "center";
  const composer = new SketchComposer(sketch);
  // What was drawn first comes first in the sketch, and stays when a side gets another length.
  const begun = isCentred ? first : { pos: first.pos, pointId: composer.pointFor(first) };
  // For a typed size the snap is only where the pointer happens to be, not a place that was
  // chosen, so it is no candidate for a corner.
  const clicked = event.type === "click" ? [begun, event.snap] : [begun];
  // Decides what a corner is tied to. The places the user clicked come first, then a point already
  // in the sketch, then the curve caught by the pointer, and last the bare position.
  const placed = (pos: Vec2): PlacedPoint => {
    // Here the clicked place is the centre, handed over separately below, and the corners stay
    // free of what they happen to touch.
    if (isCentred) return { pos };
    const place = clicked.find((other) => dist2(other.pos, pos) <= 1e-9);
    if (place) return place;
    const met = placeAt(sketch, pos);
    if (met.pointId !== undefined && !isCentre(sketch, met.pointId)) return met;
    // Only a click can tie a corner to a curve, and only the corner diagonal to the first one,
    // since that is the one the pointer pulls.
    return event.type === "value" || !isAcross(first.pos, pos) ? { pos } : onCaughtCurve(sketch, pos, event.snap);
  };
  addRectangleShape(composer, [placed(a), placed(b), placed(c), placed(d)], {
    construction,
    upright: true,
    width,
    height,
    ...(isCentred && { center: first }),
  });
  return { tool: { ...FRESH, mode: tool.mode }, edit: composer.result() };
};

/** A rounding's centre is where it is by its radius, and so only by chance at the corner of something else. */
const isCentre = (sketch: Sketch, pointId: string): boolean =>
  sketchIndex(sketch)
    .curvesAt(pointId)
    .some((curve) => "center" in curve && curve.center === pointId);

/**
 * Exact comparison is right here: `uprightCorners` passes the first corner's coordinates through
 * unchanged, so a neighbouring corner shares one of them to the last bit.
 */
const isAcross = (first: Vec2, corner: Vec2): boolean => first[0] !== corner[0] && first[1] !== corner[1];

/** With one size typed, the corner lies beside the pointer, but often on the same side of another shape. */
function onCaughtCurve(sketch: Sketch, pos: Vec2, { curveId }: PlacedPoint): PlacedPoint {
  // The snap's curve was caught at the pointer, so the corner's own distance is measured again
  // before it is tied to it.
  const caught = sketchIndex(sketch)
    .curves()
    .find(({ id }) => id === curveId);
  return caught && closestPointOnCurve(caught.curve, pos).distance <= 1e-9 ? { pos, curveId: caught.id } : { pos };
}

/** Counter-clockwise from the lower left; where a size is typed, the pointer only picks the side. */
function uprightCorners({ mode, width, height }: RectangleTool, first: Vec2, pointer: Vec2) {
  // Gives the lower and the upper end along one axis. From 10 with the pointer at 4, a corner
  // spans 4 to 10, or 2 to 10 with 8 typed. A centre spans 4 to 16, or 6 to 14 with 8 typed. A
  // pointer level with the first corner counts as the positive side.
  const range = (from: number, to: number, typed: number | null): Vec2 => {
    if (mode === "center") {
      const half = typed === null ? Math.abs(to - from) : typed / 2;
      return [from - half, from + half];
    }
    const end = typed === null ? to : from + (to < from ? -typed : typed);
    return [Math.min(from, end), Math.max(from, end)];
  };
  const [left, right] = range(first[0], pointer[0], width);
  const [bottom, top] = range(first[1], pointer[1], height);
  return [
    [left, bottom],
    [right, bottom],
    [right, top],
    [left, top],
  ] as const;
}

/**
 * Runs twice for one shape. The first pass sets the end of the base line and remembers a typed
 * width; the second takes the height and draws.
 */
const turnedStep: Step = (sketch, tool, first, event, construction) => {
  const { second } = tool;
  if (!second) {
    const next = nextPlace(sketch, first.pos, event, "width");
    return { tool: next ? { ...tool, second: next.place, width: next.typed } : tool };
  }
  const height = typedSize(event, "height");
  const corners = threePointRectangle(first.pos, second.pos, event.snap.pos, height);
  // A typed value has to be a height by now; others leave the base line as it is.
  if (!corners || (event.type === "value" && !height)) return { tool };
  const composer = new SketchComposer(sketch);
  // The ends of the base line are passed as the places that were picked, with what they caught,
  // while the two far corners are computed positions only.
  addRectangleShape(composer, [first, second, { pos: corners[2] }, { pos: corners[3] }], {
    construction,
    upright: false,
    width: tool.width ?? undefined,
    height,
  });
  return { tool: { ...FRESH, mode: tool.mode }, edit: composer.result() };
};
