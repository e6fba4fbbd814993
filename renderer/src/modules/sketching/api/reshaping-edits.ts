import { disconnectSketchPoints } from "#foundation/sketch-edit/copy/disconnect.ts";
import { roundSketchCorner } from "#foundation/sketch-edit/corner/round-corner.ts";
import { deleteSketchItems } from "#foundation/sketch-edit/delete-items.ts";

import { readIdListParam, readPositiveParam } from "./param-readers.ts";
import { accepted, newEntityIds, type SketchEditMethod } from "./sketch-edit-method.ts";
import { requireSketchItems } from "./sketch-items.ts";

export const deleteItems: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  requireSketchItems(sketch, ids);
  return { sketch: deleteSketchItems(sketch, ids), result: {} };
};

export const roundCorner: SketchEditMethod = (sketch, { point, size, mode }) => {
  const how = mode === "chamfer" ? "chamfer" : "fillet";
  const corner = String(point);
  requireSketchItems(sketch, [corner]);
  const edit = accepted(roundSketchCorner(sketch, corner, readPositiveParam(size, "size"), how));
  return { ...edit, result: { createdIds: newEntityIds(sketch, edit.sketch) } };
};

export const disconnect: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  const edit = accepted(disconnectSketchPoints(sketch, ids));
  requireSketchItems(sketch, ids);
  return { ...edit, result: { createdIds: newEntityIds(sketch, edit.sketch) } };
};
