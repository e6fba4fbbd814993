import type { Geom_BSplineCurve } from "replicad-opencascadejs";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc } from "#kernel/library/oc.ts";

/** The library takes points closer than this for one, and refuses to draw a curve through them. */
const SAME_POINT = 1e-9;

/** A smooth curve that is at each point at the position given for it; null when the library can't draw it. */
export function interpolatedCurve(
  oc: Oc,
  points: readonly Vec3[],
  positions: readonly number[],
  /** How it moves at its start and its end, where that is known. */
  speeds?: readonly [Vec3, Vec3],
): Geom_BSplineCurve | null {
  const pointArray = new oc.NCollection_Array1_gp_Pnt(1, points.length);
  for (const [index, point] of points.entries()) pointArray.SetValue(index + 1, new oc.gp_Pnt(...point));
  const positionArray = new oc.NCollection_Array1_double(1, positions.length);
  for (const [index, position] of positions.entries()) positionArray.SetValue(index + 1, position);
  const interpolation = new oc.GeomAPI_Interpolate(
    new oc.NCollection_HArray1_gp_Pnt(pointArray),
    new oc.NCollection_HArray1_double(positionArray),
    false,
    SAME_POINT,
  );
  if (speeds) interpolation.Load(new oc.gp_Vec(...speeds[0]), new oc.gp_Vec(...speeds[1]), false);
  interpolation.Perform();
  return interpolation.IsDone() ? interpolation.Curve() : null;
}
