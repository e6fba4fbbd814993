/*
 * Measures faces through the library: a normal at the middle, the area, and whether the surface is
 * a plane. Normals follow the orientation of the face, not just the surface beneath it.
 */
import { type Vec3, vecCross, vecNormalize, vecScale } from "#foundation/basics/math/vec3.ts";

import type { Oc, TopoDS_Face } from "../oc.ts";

import { toVec3 } from "./edge-geometry.ts";

/** The outward normal at the middle of the face's parameter ranges, a point that may lie in a hole of the face. */
export function faceMidNormal(oc: Oc, face: TopoDS_Face): { readonly point: Vec3; readonly normal: Vec3 } {
  // `true` limits the parameter ranges to the face's own bounds; without it they would be those of
  // the whole surface, endless for a plane.
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const u = (surface.FirstUParameter() + surface.LastUParameter()) / 2;
  const v = (surface.FirstVParameter() + surface.LastVParameter()) / 2;
  const [point, alongU, alongV] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
  surface.D1(u, v, point, alongU, alongV);
  // The cross product gives the surface's own side, so a reversed face needs the sign turned
  // below.
  const normal = vecNormalize(vecCross(toVec3(alongU), toVec3(alongV)));
  return { point: toVec3(point), normal: face.Orientation() === "TopAbs_REVERSED" ? vecScale(normal, -1) : normal };
}

const AREA_PRECISION = 1e-9;

export function faceArea(oc: Oc, face: TopoDS_Face): number {
  const properties = new oc.GProp_GProps();
  oc.BRepGProp.SurfaceProperties(face, properties, AREA_PRECISION, false);
  return properties.Mass();
}

/**
 * The type does not depend on the face's bounds, so `false` spares working them out.
 */
export const isFlatFace = (oc: Oc, face: TopoDS_Face): boolean =>
  new oc.BRepAdaptor_Surface(face, false).GetType() === "GeomAbs_Plane";
