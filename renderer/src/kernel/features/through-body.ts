import {
  footOnLine,
  footOnPlane,
  vecDot,
  vecMidpoint,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { squareFace } from "#kernel/operations/solids/square-face.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

/** A ball that holds the whole body: what a tool has to get through. */
export interface Reach {
  readonly centre: Vec3;
  readonly radius: number;
}

export const reachOf = ({ boundsOf, diagonalOf }: KernelContext, { shape }: NamedShape): Reach => ({
  centre: vecMidpoint(...boundsOf(shape)),
  radius: diagonalOf(shape) + 1,
});

/** What a face or an edge covers when it is pulled both ways along the direction; `point` lies level with it. */
export function pullThrough(
  oc: Oc,
  shape: TopoDS_Shape,
  point: Vec3,
  direction: Vec3,
  { centre, radius }: Reach,
): TopoDS_Shape {
  const distance = radius + Math.abs(vecDot(vecSub(centre, point), direction));
  const back = new oc.gp_Trsf();
  back.SetTranslation(new oc.gp_Vec(...vecScale(direction, -distance)));
  const start = new oc.BRepBuilderAPI_Transform(shape, back, true, false).Shape();
  return prismOf(oc, start, vecScale(direction, 2 * distance));
}

export const planeThroughBody = (oc: Oc, { point, normal }: PointAndNormal, { centre, radius }: Reach): TopoDS_Shape =>
  squareFace(oc, footOnPlane(centre, point, normal), normal, 4 * radius);

/** The solid inside a cylindrical surface. */
export function cylinderThroughBody(
  oc: Oc,
  cylinder: Extract<FaceIdentity, { type: "cylinder" }>,
  { centre, radius }: Reach,
): TopoDS_Shape {
  const { point, axis } = cylinder;
  const start = vecSub(footOnLine(centre, point, axis), vecScale(axis, radius));
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...start), new oc.gp_Dir(...axis));
  return new oc.BRepPrimAPI_MakeCylinder(axes, cylinder.radius, 2 * radius).Shape();
}
