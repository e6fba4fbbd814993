/*
 * Turns calls of the sketch API into changes of a sketch's items and corners. Each method checks
 * its params, hands the sketch to a function of `sketch-edit` and returns the changed sketch with
 * its own part of the answer; solving and storing come later, in the caller. Refusals become an
 * `ApiError` through `accepted`.
 */
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { disconnectSketchPoints } from "#foundation/sketch-edit/copy/disconnect.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { deleteSketchItems } from "#foundation/sketch-edit/delete-items.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { readIdListParam, readPositiveParam } from "./param-readers.ts";
import { accepted, newEntityIds, type SketchEditMethod } from "./sketch-edit-method.ts";
import { requireSketchItems } from "./sketch-items.ts";

export const deleteItems: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  // Checked for all ids before anything is deleted, so one unknown id fails the whole call.
  requireSketchItems(sketch, ids);
  return { sketch: deleteSketchItems(sketch, ids), result: {} };
};

export const roundCorner: SketchEditMethod = (sketch, { point, size, mode }) => {
  // A mode that is left out or unknown also gives a fillet.
  const how = mode === "chamfer" ? "chamfer" : "fillet";
  const corner = String(point);
  requireSketchItems(sketch, [corner]);
  const edit = accepted(
    roundSketchCorner(sketch, corner, readPositiveParam(size, "size"), how),
    hintAt(sketch, corner),
  );
  return { ...edit, result: { createdIds: newEntityIds(sketch, edit.sketch) } };
};

/** Curves that were added one by one look joined once their ends are held together, but have no corner to round. */
function hintAt(sketch: Sketch, corner: string): string | undefined {
  const { curvesAt } = sketchIndex(sketch);
  const others = sketch.constraints.flatMap(({ kind, refs }) =>
    kind === "coincident" && refs.includes(corner) ? refs.filter((ref) => ref !== corner) : [],
  );
  // With a line ending in "p2" and an arc starting in "p4", held together, asking for "p4" finds
  // "p2" here.
  const other = others.find((ref) => curvesAt(ref).length > 0);
  // Two curves at the corner itself mean that the refusal has another cause, and this hint would
  // mislead.
  if (other === undefined || curvesAt(corner).length > 1) return undefined;
  return `"${corner}" and "${other}" are two points held together; a corner needs one that both curves share, as sketch.addPolyline makes. Or extrude first and round the edge with the feature "fillet".`;
}

export const disconnect: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  const edit = accepted(disconnectSketchPoints(sketch, ids));
  requireSketchItems(sketch, ids);
  return { ...edit, result: { createdIds: newEntityIds(sketch, edit.sketch) } };
};
