import { anyPerpendicular, vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { coneOfFace } from "#kernel/library/geometry/cone-of-face.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import { turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

/**
 * The surface of a cone that ends in a point, moved outwards, as long as asked from its new tip on: what the library
 * offsets is open at the tip. Null for other faces.
 */
export function coneToTip(oc: Oc, face: TopoDS_Face, distance: number, length: number): TopoDS_Face | null {
  const hasTip = edgesOf(oc, face).some((edge) => oc.BRep_Tool.Degenerated(edge));
  const cone = hasTip ? coneOfFace(oc, face) : null;
  if (!cone) return null;
  const { apex, axis, half, convex } = cone;
  const tip = vecAdd(apex, vecScale(axis, (convex ? -distance : distance) / Math.sin(half)));
  const side = vecAdd(vecScale(axis, Math.cos(half)), vecScale(anyPerpendicular(axis), Math.sin(half)));
  const line = new oc.BRepBuilderAPI_MakeEdge(
    new oc.gp_Pnt(...tip),
    new oc.gp_Pnt(...vecAdd(tip, vecScale(side, length))),
  );
  return facesOf(oc, turnOf(oc, line.Edge(), tip, axis))[0] ?? null;
}
