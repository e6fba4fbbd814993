import type { BRepAdaptor_Curve, gp_Dir, gp_Pnt, gp_Vec } from "replicad-opencascadejs";

import { type Vec3, vecNormalize } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { EdgeCurveKind } from "#foundation/model/references/face-and-edge-refs.ts";

import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "../oc.ts";
import { explore } from "../shapes.ts";

export const toVec3 = (value: gp_Pnt | gp_Vec | gp_Dir): Vec3 => [value.X(), value.Y(), value.Z()];

const CURVE_KIND: Readonly<Partial<Record<string, EdgeCurveKind>>> = {
  GeomAbs_Line: "line",
  GeomAbs_Circle: "circle",
  GeomAbs_Ellipse: "ellipse",
};

export function edgeLength(oc: Oc, edge: TopoDS_Edge): number {
  const properties = new oc.GProp_GProps();
  oc.BRepGProp.LinearProperties(edge, properties, true, false);
  return properties.Mass();
}

export function describeEdge(oc: Oc, edge: TopoDS_Edge): EdgeGeometry {
  const adaptor = new oc.BRepAdaptor_Curve(edge);
  const point = new oc.gp_Pnt();
  const tangent = new oc.gp_Vec();
  adaptor.D1((adaptor.FirstParameter() + adaptor.LastParameter()) / 2, point, tangent);
  const curve = CURVE_KIND[adaptor.GetType()] ?? "other";
  const circle = curve === "circle" ? adaptor.Circle() : null;
  return {
    curve,
    midpoint: toVec3(point),
    length: edgeLength(oc, edge),
    direction: curve === "line" ? vecNormalize(toVec3(tangent)) : null,
    radius: circle && circle.Radius(),
    ...(circle && { center: toVec3(circle.Location()) }),
  };
}

export const isStraightEdge = (oc: Oc, edge: TopoDS_Edge): boolean =>
  new oc.BRepAdaptor_Curve(edge).GetType() === "GeomAbs_Line";

/** The point at a fraction, from 0 to 1, of the edge's parameter range. */
export const pointOnEdgeAt = (oc: Oc, edge: TopoDS_Edge, fraction: number): Vec3 =>
  pointOnCurve(new oc.BRepAdaptor_Curve(edge), fraction);

/** Where the curve of the edge starts and ends, whichever way the edge is passed. */
export const curveEnds = (oc: Oc, edge: TopoDS_Edge): readonly [start: Vec3, end: Vec3] => [
  pointOnEdgeAt(oc, edge, 0),
  pointOnEdgeAt(oc, edge, 1),
];

/** Whether the curve of the edge runs as the face's border does: seen from outside, the face is on its left. */
export const runsWithBorder = (oc: Oc, edge: TopoDS_Edge, face: TopoDS_Face): boolean =>
  (oc.BRepTools.OriEdgeInFace(edge, face) === "TopAbs_REVERSED") === (face.Orientation() === "TopAbs_REVERSED");

function pointOnCurve(curve: BRepAdaptor_Curve, fraction: number): Vec3 {
  const first = curve.FirstParameter();
  return toVec3(curve.Value(first + (curve.LastParameter() - first) * fraction));
}

/** The points in which its edges end, once for each edge and face that they belong to. */
export const cornersOf = (oc: Oc, shape: TopoDS_Shape): readonly Vec3[] =>
  [...explore(oc, shape, "TopAbs_VERTEX")].map((vertex) => toVec3(oc.BRep_Tool.Pnt(oc.TopoDS.Vertex(vertex))));

/** Points evenly spaced in parameter from the start to the end of each edge, edge after edge. */
export function sampleEdges(oc: Oc, edges: readonly TopoDS_Edge[], perEdge = 9): readonly Vec3[] {
  return edges.flatMap((edge) => {
    const curve = new oc.BRepAdaptor_Curve(edge);
    return Array.from({ length: perEdge }, (_, index) => pointOnCurve(curve, index / (perEdge - 1)));
  });
}
