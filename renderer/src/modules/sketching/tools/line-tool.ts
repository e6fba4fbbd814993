/*
 * Draws a chain of straight lines, one edit for each click or typed length that gives an end. The
 * state first holds a bare click, then the ids of points already in the sketch; both step and
 * preview go through anchor to find where the next segment begins. A chain ends on finish, or when
 * a segment lands on its own first point or on a point that a curve already uses.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { addComposerDimension, SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { curveUseCount } from "#foundation/sketch-edit/curve-use-count.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SnapAnchor } from "../snapping/sketch-snap.ts";

import { beginOnEdge } from "./begin-on-edge.ts";
import { keepDirection } from "./keep-direction.ts";
import { nextPlace } from "./next-place.ts";
import type { ToolSnap } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { rubberBand } from "./sketch-tool-preview.ts";

export interface LineTool {
  readonly kind: "line";
  /** The first click of a chain, until its first segment is there. */
  readonly start: PlacedPoint | null;
  readonly lastPointId: string | null;
  readonly lastLineId: string | null;
  readonly firstPointId: string | null;
}

const FRESH: LineTool = { kind: "line", start: null, lastPointId: null, lastLineId: null, firstPointId: null };

const hasPendingInput = ({ start, lastPointId }: LineTool): boolean => start !== null || lastPointId !== null;

function anchor(sketch: Sketch, { start, lastPointId, lastLineId }: LineTool): SnapAnchor | undefined {
  // Looked up afresh in the current sketch, since solving may have moved the point. If it is gone,
  // start is null by then, and the next click begins a new chain.
  const pos = lastPointId === null ? undefined : pointOf(sketchIndex(sketch).entities, lastPointId);
  if (pos && lastPointId) return { pos, pointId: lastPointId, ...(lastLineId && { lineId: lastLineId }) };
  return start ?? undefined;
}

/**
 * Whether the solver will have to turn the line onto its axis. The point that was there before must not give way to
 * that: an outline that begins on the edge of a body would come off it.
 */
const isAskew = (from: Vec2, to: Vec2, { horizontal, vertical }: ToolSnap): boolean =>
  (horizontal === true && from[1] !== to[1]) || (vertical === true && from[0] !== to[0]);

export const lineTool: SketchToolKind<LineTool> = {
  label: "Line",
  command: { id: "sketch.line", shortcut: "L", keywords: ["segment", "polyline"], draws: true },
  place: "shapes",
  start: () => FRESH,
  hasPendingInput,
  anchor,

  step(sketch, tool, event, settings) {
    if (event.type === "finish") return { tool: FRESH };
    const from = anchor(sketch, tool);
    // The first click only stores its place; a value typed before it changes nothing.
    if (!from) return { tool: event.type === "click" ? { ...FRESH, start: event.snap } : tool };
    const to = nextPlace(sketch, from.pos, event, "length");
    const caught = to?.place.pointId;
    // Two free places both lack an id, so undefined must not count as the same point.
    if (!to || (caught !== undefined && caught === from.pointId)) return { tool };

    const composer = new SketchComposer(sketch);
    const start = composer.pointFor(from);
    const end = composer.pointFor(to.place);
    const line = composer.addLine(start, end, settings.construction);
    keepDirection(composer, line, event.snap);
    if (to.typed !== null) addComposerDimension(composer, "distance", [line], to.typed);
    const isCaught = caught !== undefined && caught === end;
    // With a horizontal snap from [0, 0] to an existing point at [10, 0.2], 0 differs from 0.2, so
    // that end is fixed and the start may move. Without a caught end, the start is fixed.
    const locks = isAskew(from.pos, to.place.pos, event.snap)
      ? [composer.constrain("fixed", [isCaught ? end : start], true)]
      : [];
    // Counted in the sketch from before this edit, so that the new line doesn't count as a use of
    // its own end.
    const closes = caught !== undefined && (caught === tool.firstPointId || curveUseCount(sketch, caught) > 0);
    return {
      tool: closes ? FRESH : { ...FRESH, lastPointId: end, lastLineId: line, firstPointId: tool.firstPointId ?? start },
      edit: beginOnEdge({ ...composer.result(), transient: locks }, settings),
    };
  },

  preview(sketch, tool, { snap: { pos } }) {
    const from = anchor(sketch, tool);
    return { ...(from && rubberBand(from.pos, pos, "length")), points: [pos] };
  },

  prompt: (tool) => (hasPendingInput(tool) ? "Click the next point or type a length." : "Click the start point."),
  hint: () => "Double-click or Enter ends the line.",
};
