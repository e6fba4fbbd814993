import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";

/** Along the cone, in millimetres. */
const IN_PLACE = 1e-6;

/**
 * Puts the borders of cones back to where their edges lie. Where the library joins two faces of one cone, it moves the
 * borders of one by the distance along the axis instead of that along the slanting side.
 */
export function restoreConeBorders(oc: Oc, shape: TopoDS_Shape): void {
  for (const face of facesOf(oc, shape)) {
    if (new oc.BRepAdaptor_Surface(face, false).GetType() !== "GeomAbs_Cone") continue;
    const surface = oc.BRep_Tool.Surface(face);
    for (const part of explore(oc, face, "TopAbs_EDGE")) {
      const edge = oc.TopoDS.Edge(part);
      if (oc.BRep_Tool.Degenerated(edge)) continue;
      const [curve, border] = [new oc.BRepAdaptor_Curve(edge), new oc.BRepAdaptor_Curve2d(edge, face)];
      const middle = (curve.FirstParameter() + curve.LastParameter()) / 2;
      const place = nearestParameters(oc, surface, toVec3(curve.Value(middle)));
      const distance = place ? place[1] - border.Value(middle).Y() : 0;
      if (Math.abs(distance) > IN_PLACE) border.Curve().Translate(new oc.gp_Vec2d(0, distance));
    }
  }
}
