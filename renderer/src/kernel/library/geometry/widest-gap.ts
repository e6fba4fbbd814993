import type { Oc, TopoDS_Shape } from "../oc.ts";

/**
 * How far an edge of the shape may lie beside its faces, in millimetres. Sometimes the library ends a round face in a
 * curve that lies elsewhere, has the edge's tolerance cover the gap, and calls the torn solid valid.
 */
export const widestGap = (oc: Oc, shape: TopoDS_Shape): number => oc.BRep_Tool.MaxTolerance(shape, "TopAbs_EDGE");
