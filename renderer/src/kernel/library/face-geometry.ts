import type { Vec3 } from "#foundation/math/vec3.ts";
import { vecNormalize } from "#foundation/math/vec3.ts";

import { toVec3 } from "./edge-geometry.ts";
import type { Oc, TopoDS_Face } from "./oc.ts";

/** The outward normal at the middle of the face's parameter ranges, a point that may lie in a hole of the face. */
export function faceMidNormal(oc: Oc, face: TopoDS_Face): { readonly point: Vec3; readonly normal: Vec3 } {
  const surface = new oc.BRepGProp_Face(face);
  const { U1, U2, V1, V2 } = surface.Bounds();
  const point = new oc.gp_Pnt();
  const normal = new oc.gp_Vec();
  surface.Normal((U1 + U2) / 2, (V1 + V2) / 2, point, normal);
  return { point: toVec3(point), normal: vecNormalize(toVec3(normal)) };
}

const AREA_PRECISION = 1e-9;

export function faceArea(oc: Oc, face: TopoDS_Face): number {
  const properties = new oc.GProp_GProps();
  oc.BRepGProp.SurfaceProperties(face, properties, AREA_PRECISION, false);
  return properties.Mass();
}
