/*
 * The arc tool as a small state machine: each click returns a new tool value with one more place
 * filled in, until the last one yields an edit. There are three ways to an arc: the ends and then
 * a bulge, three points in order, or a single further click when the start lies on the end of a
 * line. `step` and `preview` must test these states in matching order, so that the picture shows
 * what the click will do. Both build arcs with the same helpers, and a place that gives no arc
 * leaves the tool as it was.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { EMPTY_SKETCH, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { curvesAddedBy } from "#foundation/sketch-edit/shapes/added-curves.ts";
import { addTangentArc, arcBulgePoint, arcThroughThree, singleLineAt } from "#foundation/sketch-edit/shapes/arc.ts";
import type { PlacedPoint, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { nextPlace } from "./next-place.ts";
import type { SketchToolEvent } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { rubberBand } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

/**
 * Ids rather than positions, since the sketch can change between clicks; both are looked up again
 * when needed.
 */
interface TangentStart {
  readonly lineId: string;
  readonly pointId: string;
}

export interface ArcTool {
  readonly kind: "arc";
  readonly mode: "endsBulge" | "threePoint";
  readonly start: PlacedPoint | null;
  /**
   * Filled before the bulge is known, so only in the mode `endsBulge`; `through` is its
   * counterpart for `threePoint`.
   */
  readonly end: PlacedPoint | null;
  readonly through: PlacedPoint | null;
  /** The line that it runs on from. */
  readonly tangent: TangentStart | null;
}

const NO_TANGENT_ARC = "An arc from a line's end runs on from the line, and can't end there: choose “3 points” for it.";

const NO_GESTURE = { start: null, end: null, through: null, tangent: null };
const FRESH: ArcTool = { kind: "arc", mode: "endsBulge", ...NO_GESTURE };

/** The tool with its start at the end of a line; a new one when that point is gone. */
export function arcOnFrom(sketch: Sketch, tangent: TangentStart): ArcTool {
  const pos = pointOf(sketchIndex(sketch).entities, tangent.pointId);
  return pos ? { ...FRESH, start: { pos, pointId: tangent.pointId }, tangent } : FRESH;
}

export const arcTool: SketchToolKind<ArcTool> = {
  label: "Arc",
  command: { id: "sketch.arc", shortcut: "A", keywords: ["curve", "tangent arc", "three point"], draws: true },
  place: "shapes",
  start: () => FRESH,
  hasPendingInput: ({ start }) => start !== null,
  ...toolModes<ArcTool>({
    label: "Mode",
    ariaLabel: "Arc mode",
    names: { endsBulge: "Ends, then bulge", threePoint: "3 points" },
    cleared: NO_GESTURE,
  }),

  step(sketch, tool, event, { construction }) {
    const { mode, start, end, through, tangent } = tool;
    // A finished arc clears the places but keeps the mode, ready for the next one. Without an edit
    // the tool stays as it is, and the user can try another place.
    const done = (edit: SketchEdit | undefined) => (edit ? { tool: { ...FRESH, mode }, edit } : { tool });
    // This has to come before the test for clicks, because the height of the bulge may also be
    // typed and then arrives as a value.
    if (start && end) {
      const bulge = bulgeOf(start.pos, end.pos, event);
      return done(bulge && arcThrough(sketch, start, bulge, end, construction));
    }
    if (event.type !== "click") return { tool };
    if (!start) return { tool: startedAt(sketch, tool, event.snap) };
    if (tangent) {
      // The line may have gone since the first click, for example by undo; there is nothing left
      // to run on from, so the gesture starts over.
      if (!sketchIndex(sketch).entities.has(tangent.lineId)) return { tool: FRESH };
      const edit = tangentArc(sketch, tangent, event.snap, construction);
      return edit ? done(edit) : { tool, notice: NO_TANGENT_ARC };
    }
    const place = nextPlace(sketch, start.pos, event)?.place;
    if (!place) return { tool };
    // With `through` already set, this click is the third and gives the end. Otherwise it is the
    // second, and the mode decides which place it fills.
    if (through) return done(arcThrough(sketch, start, through.pos, place, construction));
    return { tool: mode === "threePoint" ? { ...tool, through: place } : { ...tool, end: place } };
  },

  preview(sketch, { start, end, through, tangent }, { snap: { pos } }) {
    if (!start) return { points: [pos] };
    // When no tangent arc can reach the pointer, a straight segment stands in for it.
    if (tangent)
      return { curves: [curvesAddedBy(sketch, tangentArc(sketch, tangent, { pos }))[0] ?? [start.pos, pos]] };
    if (through) return { curves: [arcPolyline(start.pos, through.pos, pos)], points: [start.pos, through.pos, pos] };
    if (!end) return rubberBand(start.pos, pos);
    const bulge = arcBulgePoint(start.pos, end.pos, pos);
    const middle = mixPoints(start.pos, end.pos, 0.5);
    // The pointer still stands on the end that was just clicked: the height can be typed at once.
    if (!bulge) return { ...rubberBand(start.pos, end.pos), chips: [{ field: "height", value: 0, at: middle }] };
    // The height runs from the middle of the chord to the bulge, the same measure that can be
    // typed.
    return {
      curves: [arcPolyline(start.pos, bulge, end.pos), [middle, bulge]],
      points: [start.pos, end.pos, bulge],
      chips: [{ field: "height", value: dist2(middle, bulge), at: bulge }],
    };
  },

  prompt({ mode, start, end, through }) {
    if (!start) return "Click the start point.";
    if (mode === "threePoint" && !through) return "Click a point on the arc.";
    // An arc that runs on from a line never has `end` set, so it keeps asking for the end point.
    return end ? "Move to bend the arc, click or type its height." : "Click the end point.";
  },
  hint: ({ mode }) => (mode === "endsBulge" ? "Starting at a line end continues tangentially." : undefined),
};

function startedAt(sketch: Sketch, tool: ArcTool, start: PlacedPoint): ArcTool {
  const { pointId } = start;
  // Only a start that snapped to an existing point can run on from a line. In the mode
  // `threePoint` the line is ignored, which is the way out that the notice offers.
  const line = tool.mode === "endsBulge" && pointId ? singleLineAt(sketch, pointId) : undefined;
  return { ...tool, start, tangent: line && pointId ? { lineId: line.id, pointId } : null };
}

function bulgeOf(start: Vec2, end: Vec2, event: SketchToolEvent): Vec2 | undefined {
  if (event.type === "click") return arcBulgePoint(start, end, event.snap.pos);
  // Zero and negative heights are ignored. The pointer's position goes along with a typed height.
  const isHeight = event.type === "value" && event.field === "height" && event.value > 0;
  return isHeight ? arcBulgePoint(start, end, event.snap.pos, event.value) : undefined;
}

function arcThrough(sketch: Sketch, from: PlacedPoint, through: Vec2, to: PlacedPoint, construction = false) {
  const composer = new SketchComposer(sketch);
  // The composer works towards a result of its own, which is simply dropped when no arc comes of
  // it.
  return arcThroughThree(composer, from, through, to, construction) ? composer.result() : undefined;
}

function tangentArc(sketch: Sketch, { lineId, pointId }: TangentStart, to: PlacedPoint, construction = false) {
  const composer = new SketchComposer(sketch);
  const line = composer.entities.get(lineId);
  return line?.kind === "line" && addTangentArc(composer, line, pointId, to, construction)
    ? composer.result()
    : undefined;
}

/**
 * Drawn into an empty sketch, the arc is the only curve added, so the first one is it. Where no
 * arc is possible, the three places are joined by straight lines.
 */
const arcPolyline = (from: Vec2, through: Vec2, to: Vec2): readonly Vec2[] =>
  curvesAddedBy(EMPTY_SKETCH, arcThrough(EMPTY_SKETCH, { pos: from }, through, { pos: to }))[0] ?? [from, through, to];
