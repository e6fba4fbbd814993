/*
 * Makes a flat face whose parameters run from minus half to half the size around the centre; how
 * it is turned about the normal is left to gp_Pln.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

/** A square in the plane through its centre. */
export function squareFace(oc: Oc, centre: Vec3, normal: Vec3, size: number): TopoDS_Face {
  const plane = new oc.gp_Pln(new oc.gp_Pnt(...centre), new oc.gp_Dir(...normal));
  const half = size / 2;
  return new oc.BRepBuilderAPI_MakeFace(plane, -half, half, -half, half).Face();
}
