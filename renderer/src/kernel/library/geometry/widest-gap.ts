import type { Oc, TopoDS_Shape } from "../oc.ts";
import { edgesOf } from "../shapes.ts";

/**
 * How far an edge of the shape may lie beside its faces, in millimetres. Sometimes the library ends a round face in a
 * curve that lies elsewhere, has the edge's tolerance cover the gap, and calls the torn solid valid.
 */
export const widestGap = (oc: Oc, shape: TopoDS_Shape): number =>
  // oxlint-disable-next-line typescript/no-unsafe-class-instance-assignment -- to TypeScript, edges and faces look the same
  edgesOf(oc, shape).reduce((widest, edge) => Math.max(widest, oc.BRep_Tool.Tolerance(edge)), 0);
