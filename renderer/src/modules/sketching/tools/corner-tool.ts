/*
 * Rounds or bevels a corner of the sketch in two events. The first click picks a point, which the
 * corner analysis must accept; a second click or a typed size then goes to roundSketchCorner,
 * whose edit ends the gesture while the mode stays. A refusal comes back as a notice and leaves
 * the state as it was. The preview runs the same rounding with the pointer's distance, so it
 * follows the same rules as the click.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { analyseSketchCorner } from "#foundation/sketch-edit/corner/analyse-corner.ts";
import { roundSketchCorner, type CornerMode } from "#foundation/sketch-edit/corner/round-corner.ts";
import { MIN_SKETCH_SIZE } from "#foundation/sketch-edit/shapes/smallest-size.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { previewOfEdit } from "./sketch-tool-preview.ts";
import { toolModes } from "./tool-modes.ts";

export interface CornerTool {
  readonly kind: "corner";
  readonly mode: CornerMode;
  readonly pointId: string | null;
}

export const cornerTool: SketchToolKind<CornerTool> = {
  label: "Fillet / Chamfer",
  command: {
    id: "sketch.fillet",
    label: "Sketch Fillet / Chamfer",
    shortcut: "Shift+R",
    keywords: ["round corner", "chamfer", "bevel", "radius"],
  },
  place: "changes",
  start: () => ({ kind: "corner", mode: "fillet", pointId: null }),
  // The mode outlives the tool's state, but the picked point does not: it belongs to a gesture
  // that is over.
  kept: ({ mode }) => ({ mode }),
  hasPendingInput: ({ pointId }) => pointId !== null,
  ...toolModes<CornerTool>({ label: "Corner", ariaLabel: "Corner", names: { fillet: "Fillet", chamfer: "Chamfer" } }),

  step(sketch, tool, event) {
    if (event.type === "finish") return { tool };
    if (tool.pointId === null) {
      if (event.type !== "click") return { tool };
      // A point under the pointer wins over the one snapped to; a hit on a curve still falls back
      // to the snapped point.
      const pointId = event.hit?.kind === "point" ? event.hit.id : event.snap.pointId;
      if (pointId === undefined) return { tool, notice: "Click a corner point where two curves meet." };
      // Analysed here just to refuse early. The result is not kept, as roundSketchCorner starts
      // from the point's id again.
      const corner = analyseSketchCorner(sketch, pointId);
      return "reason" in corner ? { tool, notice: corner.reason } : { tool: { ...tool, pointId } };
    }
    if (event.type === "value" && event.field !== "size") return { tool };
    // If the picked point is gone, a click measures 0 and the minimum below stops it.
    const size = event.type === "value" ? event.value : pointDistance(sketch, tool.pointId, event.snap.pos);
    if (size < MIN_SKETCH_SIZE / 2) return { tool };
    const edit = roundSketchCorner(sketch, tool.pointId, size, tool.mode);
    if ("reason" in edit) return { tool, notice: edit.reason };
    // The next key is not for the new curve: Q would make that dashed instead of what is drawn next.
    return { tool: { ...tool, pointId: null }, edit: { ...edit, select: [] } };
  },

  preview(sketch, { mode, pointId }, { snap: { pos }, hover }) {
    if (pointId === null) return { highlight: hover?.kind === "point" ? [hover.id] : [] };
    const size = pointDistance(sketch, pointId, pos);
    // Where the size does not fit, the preview gets no edit, but the point stays highlighted and
    // the chip still shows the size.
    const edit = roundSketchCorner(sketch, pointId, size, mode);
    return {
      ...previewOfEdit(sketch, "reason" in edit ? undefined : edit),
      highlight: [pointId],
      chips: [{ field: "size", value: size, at: pos }],
    };
  },

  prompt: ({ mode, pointId }) =>
    pointId === null ? "Click a corner between two lines or arcs." : `Move to size the ${mode}, click or type it.`,
};

/** The size that the pointer gives the corner at a point; 0 when that is gone. */
export function pointDistance(sketch: Sketch, pointId: string, position: Vec2): number {
  const point = pointOf(sketchIndex(sketch).entities, pointId);
  return point ? dist2(point, position) : 0;
}
