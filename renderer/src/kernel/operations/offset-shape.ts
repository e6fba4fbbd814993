import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { undoCrash } from "#kernel/library/repairs/undo-crash.ts";
import { facesOf, require3dShape } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { historyOf } from "./maker-history.ts";

/** How far apart, in millimetres, faces may lie that offsetting is to join. */
export const OFFSET_TOLERANCE = 0.001;

/**
 * What works at all takes an eighth of that at most. Between free-form faces that run into each other, or nearly pass
 * into each other, the library goes on for minutes, and nothing sound comes of it.
 */
export const mostWorkFor = (oc: Oc, shape: TopoDS_Shape): number => 1e6 + 6e4 * facesOf(oc, shape).length;

/** Whether faces that part run round their corner, or are extended to meet. */
export type CornerJoin = "GeomAbs_Arc" | "GeomAbs_Intersection";

/** Moves all faces outwards by the offset, or inwards when it is negative. */
export function offsetShapeByJoin(
  oc: Oc,
  shape: TopoDS_Shape,
  offset: number,
  join: CornerJoin = "GeomAbs_Intersection",
): OperationResult {
  const maker = new oc.BRepOffsetAPI_MakeOffsetShape();
  const progress = new oc.Message_ProgressRange();
  // Where faces that move run into each other, as of a screw hole near a side, it may crash.
  undoCrash(
    oc,
    () => maker.PerformByJoin(shape, offset, OFFSET_TOLERANCE, "BRepOffset_Skin", false, false, join, false, progress),
    mostWorkFor(oc, shape),
  );
  return { shape: require3dShape(oc, maker.Shape(), "Offset"), history: historyOf(maker) };
}
