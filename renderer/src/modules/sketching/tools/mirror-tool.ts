/*
 * Mirrors picked geometry about a line in two stages: the first gathers ids, the second waits for
 * a click on the axis. The preview runs the same mirroring on the hovered line as the click does,
 * so it shows the result in advance. After an edit the tool returns to picking with nothing
 * picked.
 */
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { mirrorSketchItems } from "#foundation/sketch-edit/copy/mirror.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { pickGeometry, pickingRows, withHovered } from "./picked-geometry.ts";
import type { SketchHit } from "./sketch-tool-event.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { previewOfEdit } from "./sketch-tool-preview.ts";

export interface MirrorTool {
  readonly kind: "mirror";
  readonly ids: readonly string[];
  /** What the next click picks. */
  readonly step: "geometry" | "axis";
}

export const mirrorTool: SketchToolKind<MirrorTool> = {
  label: "Mirror",
  command: { id: "sketch.mirror", label: "Sketch Mirror", shortcut: "J", keywords: ["symmetry", "flip", "reflect"] },
  place: "more",
  // With something already selected, picking is skipped and the next click chooses the axis.
  start: (ids) => ({ kind: "mirror", ids, step: ids.length > 0 ? "axis" : "geometry" }),
  hasPendingInput: ({ ids }) => ids.length > 0,

  step(sketch, tool, event) {
    if (tool.step === "geometry") return { tool: pickGeometry(tool, event, "axis") };
    if (event.type !== "click") return { tool };
    const axis = lineAt(sketch, event.hit);
    // The picked ids stay in the state, so a click that misses can simply be repeated.
    if (axis === undefined) return { tool, notice: "Click a line to mirror about." };
    const edit = mirrorSketchItems(sketch, tool.ids, axis);
    if (!edit) return { tool, notice: "Nothing to mirror: select curves or points first." };
    return { tool: mirrorTool.start([]), edit };
  },

  preview(sketch, { ids, step }, { hover }) {
    if (step === "geometry") return { highlight: withHovered(ids, hover) };
    const axis = lineAt(sketch, hover);
    if (axis === undefined) return { highlight: ids };
    return { ...previewOfEdit(sketch, mirrorSketchItems(sketch, ids, axis)), highlight: [...ids, axis] };
  },

  options: (tool, { next }) => pickingRows(tool, "Next: mirror line", next),
  prompt: ({ step }) =>
    step === "geometry" ? "Click the curves to mirror, then Next." : "Click the line to mirror about.",
};

/**
 * Gives undefined for no hit, for an id that isn't in the sketch, and for points or curves that
 * aren't lines.
 */
const lineAt = (sketch: Sketch, hit: SketchHit | null): string | undefined =>
  hit && sketchIndex(sketch).entities.get(hit.id)?.kind === "line" ? hit.id : undefined;
