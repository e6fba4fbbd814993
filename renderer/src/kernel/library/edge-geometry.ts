/*
 * Turns the library's edges into plain values. The curve adaptor gives kind, midpoint and tangent,
 * while the length comes from a separate integration along the edge.
 */
import type { gp_Dir, gp_Pnt, gp_Vec } from "replicad-opencascadejs";

import type { Vec3 } from "#foundation/math/vec3.ts";
import { vecNormalize } from "#foundation/math/vec3.ts";
import type { EdgeCurveKind } from "#foundation/references/face-and-edge-refs.ts";

import type { EdgeGeometry } from "../topology/edge-geometry.ts";

import type { Oc, TopoDS_Edge } from "./oc.ts";

export const toVec3 = (value: gp_Pnt | gp_Vec | gp_Dir): Vec3 => [value.X(), value.Y(), value.Z()];

const CURVE_KIND: Readonly<Partial<Record<string, EdgeCurveKind>>> = {
  GeomAbs_Line: "line",
  GeomAbs_Circle: "circle",
  GeomAbs_Ellipse: "ellipse",
};

export function describeEdge(oc: Oc, edge: TopoDS_Edge): EdgeGeometry {
  const curve = new oc.BRepAdaptor_Curve(edge);
  const point = new oc.gp_Pnt();
  const tangent = new oc.gp_Vec();
  // `D1` writes its results into `point` and `tangent`. The middle is that of the parameter range,
  // which on an ellipse need not halve the length.
  curve.D1((curve.FirstParameter() + curve.LastParameter()) / 2, point, tangent);
  const properties = new oc.GProp_GProps();
  oc.BRepGProp.LinearProperties(edge, properties, true, false);
  // Kinds without an entry, such as splines, become "other" and get neither direction nor radius.
  const kind = CURVE_KIND[curve.GetType()] ?? "other";
  return {
    curve: kind,
    midpoint: toVec3(point),
    length: properties.Mass(),
    direction: kind === "line" ? vecNormalize(toVec3(tangent)) : null,
    radius: kind === "circle" ? curve.Circle().Radius() : null,
  };
}
