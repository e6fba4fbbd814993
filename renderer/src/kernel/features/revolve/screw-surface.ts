import type { Geom_BSplineSurface } from "replicad-opencascadejs";

import { directionAt } from "#foundation/basics/math/direction.ts";
import { vecAcross, vecAdd, vecCross, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import type { Oc } from "#kernel/library/oc.ts";
import {
  ARC_SPAN,
  knotsOf,
  multiplicitiesOf,
  splineThrough,
  type Derivatives,
  type Spline,
} from "#kernel/operations/solids/spline.ts";

/** A turn about an axis that advances along it by `lead` for each radian. */
export interface Screw extends AxisLine {
  readonly lead: number;
}

/** Cosine, sine and the angle itself. */
const unitHelix: Derivatives = (angle) => {
  const [cos, sin] = directionAt(angle);
  return [
    [cos, sin, angle],
    [-sin, cos, 1],
    [-cos, -sin, 0],
  ];
};

/**
 * What the curve covers while it is screwed from one angle to the other. Each of its poles runs on a helix, so the
 * surface needs no fitting, and is both nearer and lighter than what the library's sweep makes of it.
 */
export function screwSurface(oc: Oc, curve: Spline, screw: Screw, from: number, to: number): Geom_BSplineSurface {
  const { point, dir, lead } = screw;
  const helix = splineThrough(unitHelix, from, to, Math.ceil((to - from) / ARC_SPAN));
  const poles = new oc.NCollection_Array2_gp_Pnt(1, curve.poles.length, 1, helix.poles.length);
  const place = new oc.gp_Pnt();
  for (const [row, pole] of curve.poles.entries()) {
    const arm = vecAcross(vecSub(pole, point), dir);
    const [hub, ahead] = [vecSub(pole, arm), vecCross(dir, arm)];
    for (const [column, [cos, sin, angle]] of helix.poles.entries()) {
      const round = vecAdd(vecScale(arm, cos), vecScale(ahead, sin));
      place.SetCoord(...vecAdd(vecAdd(hub, vecScale(dir, lead * angle)), round));
      poles.SetValue(row + 1, column + 1, place);
    }
  }
  return new oc.Geom_BSplineSurface(
    poles,
    knotsOf(oc, curve),
    knotsOf(oc, helix),
    multiplicitiesOf(oc, curve),
    multiplicitiesOf(oc, helix),
    curve.degree,
    helix.degree,
    false,
    false,
  );
}
