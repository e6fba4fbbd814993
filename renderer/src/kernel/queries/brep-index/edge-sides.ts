/*
 * Tells how two faces meet at an edge. edgeSideFrame takes the normal and the direction into the
 * face at the edge's middle, and convexityOf compares two such frames.
 */
import { toDegrees } from "#foundation/basics/math/angles.ts";
import { vecCross, vecDot, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { BrepEdgeEntry } from "#kernel/protocol/brep-index.ts";

const SMOOTH_BELOW_DEGREES = 0.5;

/** A face at the middle of one of its edges. */
export interface EdgeSide {
  readonly normal: Vec3;
  /** From the edge into the face. */
  readonly inward: Vec3;
}

/** Takes the edge as the face's wire holds it. */
export function edgeSideFrame(oc: Oc, edge: TopoDS_Edge, face: TopoDS_Face): EdgeSide | null {
  if (oc.BRep_Tool.Degenerated(edge)) return null;
  const curve = new oc.BRepAdaptor_Curve(edge);
  const middle = (curve.FirstParameter() + curve.LastParameter()) / 2;
  const [point, tangent, outward] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
  curve.D1(middle, point, tangent);
  const place = new oc.BRepAdaptor_Curve2d(edge, face).Value(middle);
  new oc.BRepGProp_Face(face, false).Normal(place.X(), place.Y(), point, outward);
  const normal = vecNormalize(toVec3(outward));
  const along = vecScale(toVec3(tangent), edge.Orientation() === "TopAbs_REVERSED" ? -1 : 1);
  // Seen from outside, a face lies to the left of its directed edges: normal +z and direction +x
  // give +y. With the wrong orientation this would point out of the face.
  return { normal, inward: vecNormalize(vecCross(normal, along)) };
}

export function convexityOf(
  [first, second]: readonly EdgeSide[],
  faceCount: number,
): Pick<BrepEdgeEntry, "convexity" | "angle"> {
  if (!first || !second) return { convexity: "free", angle: 0 };
  if (faceCount === 1) return { convexity: "seam", angle: 0 };
  // Rounding can push the product of unit vectors just past 1, where acos gives NaN.
  const angle = toDegrees(Math.acos(Math.min(1, Math.max(-1, vecDot(first.normal, second.normal)))));
  if (angle < SMOOTH_BELOW_DEGREES) return { convexity: "smooth", angle };
  // On a cube's edge, each face runs away from the other's normal, which gives -1 - 1 = -2:
  // convex. Where a floor meets a wall it is 2: concave.
  const rise = vecDot(first.inward, second.normal) + vecDot(second.inward, first.normal);
  return { convexity: rise < 0 ? "convex" : "concave", angle };
}
