import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape, TopoDS_Wire } from "#kernel/library/oc.ts";
import { straightEdge } from "#kernel/library/shapes.ts";

/** The closed chain of lines through the corners. */
export function polygonWire(oc: Oc, corners: readonly Vec3[]): TopoDS_Wire {
  const wire = new oc.BRepBuilderAPI_MakeWire();
  for (const [index, point] of corners.entries()) {
    const next = corners[(index + 1) % corners.length] ?? point;
    wire.Add(straightEdge(oc, point, next));
  }
  return wire.Wire();
}

/** The corners must lie in one plane. */
export const polygonFace = (oc: Oc, corners: readonly Vec3[]): TopoDS_Face =>
  new oc.BRepBuilderAPI_MakeFace(polygonWire(oc, corners), true).Face();

/** What the base covers when it is pushed along the vector. */
export const prismOf = (oc: Oc, base: TopoDS_Shape, vector: Vec3): TopoDS_Shape =>
  new oc.BRepPrimAPI_MakePrism(base, new oc.gp_Vec(...vector), false, true).Shape();

/** A cylinder that starts at the centre of its foot. */
export const rodOf = (oc: Oc, foot: Vec3, axis: Vec3, radius: number, length: number): TopoDS_Shape =>
  new oc.BRepPrimAPI_MakeCylinder(
    new oc.gp_Ax2(new oc.gp_Pnt(...foot), new oc.gp_Dir(...axis)),
    radius,
    length,
  ).Shape();

/** What the section covers when it is turned about the axis, by radians or else all the way round. */
export const turnOf = (oc: Oc, section: TopoDS_Shape, point: Vec3, direction: Vec3, angle?: number): TopoDS_Shape =>
  turnMaker(oc, section, point, direction, angle).Shape();

/** For callers that ask what became of the section's edges. */
export function turnMaker(oc: Oc, section: TopoDS_Shape, point: Vec3, direction: Vec3, angle?: number) {
  const axis = new oc.gp_Ax1(new oc.gp_Pnt(...point), new oc.gp_Dir(...direction));
  return angle === undefined
    ? new oc.BRepPrimAPI_MakeRevol(section, axis, false)
    : new oc.BRepPrimAPI_MakeRevol(section, axis, angle, false);
}
