import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";

/** A smooth edge from vertex to vertex through evenly spaced points; null when the library can't draw it. */
export function edgeBetween(
  oc: Oc,
  start: TopoDS_Vertex,
  end: TopoDS_Vertex,
  inner: readonly Vec3[],
): TopoDS_Edge | null {
  const points = [toVec3(oc.BRep_Tool.Pnt(start)), ...inner, toVec3(oc.BRep_Tool.Pnt(end))];
  const positions = points.map((_, index) => index / (points.length - 1));
  const curve = interpolatedCurve(oc, points, positions);
  const maker = curve && new oc.BRepBuilderAPI_MakeEdge(curve, start, end, 0, 1);
  return maker?.IsDone() ? maker.Edge() : null;
}
