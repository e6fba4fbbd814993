import { DistinctShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";

/** In millimetres. */
const PRECISION = 1e-7;

/**
 * Gives the seams of round faces back the place that the library forgets where a blend ends at a hole and makes its wall
 * higher: each lies at the beginning and at the end of the surface.
 */
export function restoreSeams(oc: Oc, shape: TopoDS_Shape): void {
  for (const spoilt of facesOf(oc, shape).filter((face) => hasHalfSeam(oc, face))) {
    const face = oc.TopoDS.Face(spoilt.Oriented("TopAbs_FORWARD"));
    for (const wire of explore(oc, face, "TopAbs_WIRE")) {
      // Only a copy of the wire gets another order, but the edges themselves are mended.
      const fix = new oc.ShapeFix_Wire(oc.TopoDS.Wire(wire), face, PRECISION);
      fix.FixReorder(false);
      fix.FixEdgeCurves();
    }
  }
}

/** Whether an edge borders the face on both sides, but has only one place on its surface. */
function hasHalfSeam(oc: Oc, face: TopoDS_Face): boolean {
  if (!oc.BRep_Tool.Surface(face).IsUPeriodic()) return false;
  const known = new DistinctShapes<TopoDS_Shape>(oc);
  return [...explore(oc, face, "TopAbs_EDGE")].some((edge) => {
    const count = known.items.length;
    return known.add(edge, () => edge) < count && !oc.BRep_Tool.IsClosed(oc.TopoDS.Edge(edge), face);
  });
}
