/*
 * Reads centre, axis and radius from an edge whose curve is a circle, be it a full one or an arc.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Oc, TopoDS_Edge } from "../oc.ts";

import { toVec3 } from "./edge-geometry.ts";

export interface CircleInSpace {
  readonly centre: Vec3;
  readonly axis: Vec3;
  readonly radius: number;
}

/** Null for an edge that is no part of a circle. */
export function circleOfEdge(oc: Oc, edge: TopoDS_Edge): CircleInSpace | null {
  const curve = new oc.BRepAdaptor_Curve(edge);
  // Has to come before `Circle()`, which is defined for circular curves only.
  if (curve.GetType() !== "GeomAbs_Circle") return null;
  const circle = curve.Circle();
  return { centre: toVec3(circle.Location()), axis: toVec3(circle.Axis().Direction()), radius: circle.Radius() };
}
