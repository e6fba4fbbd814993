import { vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";

import { placesOfSurface } from "../duct/duct.ts";

/** In millimetres. */
const WAVER = 1e-9;

/**
 * Draws the ends level that the wall behind a rounding has all round its axis. The library lets them waver by 1e-11 mm:
 * where one touches the rounding, the two then seem to cross thousands of times, which takes it seconds to sort out.
 */
export function levelEnds(oc: Oc, wall: TopoDS_Shape, rounding: TopoDS_Face): void {
  const at = placesOfSurface(oc, rounding, new oc.BRepAdaptor_Surface(rounding, true));
  const turn = circleThroughPoints(at(0, 0).point, at(0.25, 0).point, at(0.5, 0).point);
  if (!turn) return;
  for (const face of facesOf(oc, wall)) {
    const surface = oc.BRep_Tool.Surface(face);
    if (!(surface instanceof oc.Geom_BSplineSurface)) continue;
    for (let row = 1; row <= surface.NbVPoles(); row++) {
      const start = toVec3(surface.Pole(1, row));
      for (let place = 2; place <= surface.NbUPoles(); place++) {
        const pole = toVec3(surface.Pole(place, row));
        const rise = vecDot(vecSub(pole, start), turn.axis);
        if (Math.abs(rise) > WAVER) continue;
        surface.SetPole(place, row, new oc.gp_Pnt(...vecSub(pole, vecScale(turn.axis, rise))));
      }
    }
  }
}
