import type { gp_Trsf, TopLoc_Location } from "replicad-opencascadejs";

import type { RigidTransform } from "#foundation/geometry/placement.ts";

import type { Oc } from "./oc.ts";

export function transformation(oc: Oc, { m, t }: RigidTransform): gp_Trsf {
  const transform = new oc.gp_Trsf();
  transform.SetValues(m[0], m[1], m[2], t[0], m[3], m[4], m[5], t[1], m[6], m[7], m[8], t[2]);
  return transform;
}

/** For `Moved`. A moved part is found in a moved whole only when both were given the very same location. */
export const locationOf = (oc: Oc, motion: RigidTransform): TopLoc_Location =>
  new oc.TopLoc_Location(transformation(oc, motion));
