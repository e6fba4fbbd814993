import { circleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import { turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";

/**
 * Between two circles on one axis the library lofts a cone whose surface ends at them, and a shell can't lengthen that
 * to meet its neighbours. This is the same side, revolved. Null for any other side.
 */
export function onEndlessCone(oc: Oc, side: TopoDS_Face): TopoDS_Face | null {
  const surface = new oc.BRepAdaptor_Surface(side, true);
  if (surface.GetType() !== "GeomAbs_Cone") return null;
  const start = surface.FirstUParameter();
  const angle = surface.LastUParameter() - start;
  const [low, high] = [surface.FirstVParameter(), surface.LastVParameter()];
  const halfWayUp = (share: number) => toVec3(surface.Value(start + share * angle, (low + high) / 2));
  const circle = circleThroughPoints(halfWayUp(0), halfWayUp(1 / 3), halfWayUp(2 / 3));
  if (!circle) return null;
  const line = new oc.BRepBuilderAPI_MakeEdge(surface.Value(start, low), surface.Value(start, high)).Edge();
  const isWhole = angle > 2 * Math.PI - 1e-9;
  return facesOf(oc, turnOf(oc, line, circle.center, circle.axis, isWhole ? undefined : angle))[0] ?? null;
}
