import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";

/** The vertices of an edge, first the one at which its curve starts. */
export function edgeVertices(oc: Oc, edge: TopoDS_Edge): readonly [TopoDS_Vertex, TopoDS_Vertex] {
  const vertices = [...explore(oc, edge.Oriented("TopAbs_FORWARD"), "TopAbs_VERTEX")];
  const start = vertices.find((vertex) => vertex.Orientation() === "TopAbs_FORWARD");
  const end = vertices.find((vertex) => vertex.Orientation() === "TopAbs_REVERSED");
  if (!start || !end) throw new Error("edge without vertices");
  return [oc.TopoDS.Vertex(start), oc.TopoDS.Vertex(end)];
}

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
