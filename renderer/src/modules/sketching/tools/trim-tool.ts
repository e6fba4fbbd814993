/*
 * Removes the piece of a curve that is clicked, by passing the curve's id and the unsnapped
 * pointer position to trimSketchCurve; the tool itself keeps no state between clicks.
 */
import { trimSketchCurve } from "#foundation/sketch-edit/trim/trim-curve.ts";

import type { SketchToolKind } from "./sketch-tool-kind.ts";

export interface TrimTool {
  readonly kind: "trim";
}

export const trimTool: SketchToolKind<TrimTool> = {
  label: "Trim",
  command: { id: "sketch.trim", shortcut: "T", keywords: ["cut", "split", "delete segment"] },
  place: "changes",
  start: () => ({ kind: "trim" }),
  picksOnlyCurves: true,
  // Snapped, the pointer could stand on a crossing, between two pieces.
  step: (sketch, tool, event) =>
    event.type === "click" && event.hit?.kind === "curve"
      ? { tool, edit: trimSketchCurve(sketch, event.hit.id, event.raw) }
      : { tool },
  // Highlights the whole curve under the pointer, not just the piece to go.
  preview: (_sketch, _tool, { hover }) => ({ highlight: hover?.kind === "curve" ? [hover.id] : [] }),
  prompt: () => "Click the segments to remove.",
};
