import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";

/** Whether the point is where something has been cut out of a flat face, not where something stands on it. */
export function liesInOpening(
  oc: Oc,
  point: Vec3,
  { body, faces, tolerance }: { body: TopoDS_Shape; faces: readonly TopoDS_Face[]; tolerance: number },
): boolean {
  if (pointToShapeDistance(oc, point, body) <= tolerance) return false;
  return faces.some((face) => {
    const whole = new oc.BRepBuilderAPI_MakeFace(oc.BRepTools.OuterWire(face), true).Face();
    return pointToShapeDistance(oc, point, whole) <= tolerance;
  });
}
