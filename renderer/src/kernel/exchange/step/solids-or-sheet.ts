import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, hasFaces } from "#kernel/library/shapes.ts";

/** The solids of the shape, or else the shape itself when it is a surface body. */
export function solidsOrSheet(oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Shape[] {
  const solids = [...explore(oc, shape, "TopAbs_SOLID")];
  if (solids.length > 0) return solids;
  return shape.ShapeType() !== "TopAbs_FACE" && hasFaces(oc, shape) ? [shape] : [];
}
