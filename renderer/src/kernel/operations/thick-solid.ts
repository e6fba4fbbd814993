import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { undoCrash } from "#kernel/library/repairs/undo-crash.ts";
import { listOfShapes, require3dShape } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { historyOf } from "./maker-history.ts";
import { mostWorkFor, OFFSET_TOLERANCE } from "./offset-shape.ts";

/** Hollows the solid out, leaving walls of one thickness and no wall at the open faces. */
export function thickSolidWithHistory(
  oc: Oc,
  shape: TopoDS_Shape,
  openFaces: readonly TopoDS_Face[],
  thickness: number,
  outward = false,
): OperationResult {
  const maker = new oc.BRepOffsetAPI_MakeThickSolid();
  const [open, progress] = [listOfShapes(oc, openFaces), new oc.Message_ProgressRange()];
  // Where faces that move run into each other, as of a screw hole near a side, it may crash.
  undoCrash(
    oc,
    () =>
      maker.MakeThickSolidByJoin(
        shape,
        open,
        outward ? thickness : -thickness,
        OFFSET_TOLERANCE,
        "BRepOffset_Skin",
        false,
        false,
        outward ? "GeomAbs_Intersection" : "GeomAbs_Arc",
        false,
        progress,
      ),
    mostWorkFor(oc, shape),
  );
  return { shape: require3dShape(oc, maker.Shape(), "Shell"), history: historyOf(maker) };
}
