import type { gp_Trsf, TopLoc_Location } from "replicad-opencascadejs";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { RigidTransform } from "#foundation/geometry/placement.ts";

import { FeatureError } from "./kernel-errors.ts";
import type { Oc } from "./oc.ts";

/** In millimetres. Ten times as far, numbers are too coarse for a model: the library crashes, or finds no end. */
const FARTHEST = 1e8;

export function requireReachable(place: Vec3): void {
  if (place.every((part) => Math.abs(part) <= FARTHEST)) return;
  throw new FeatureError("This place is too far away: nothing can be moved by more than a hundred kilometres");
}

export function transformation(oc: Oc, { m, t }: RigidTransform): gp_Trsf {
  requireReachable(t);
  const transform = new oc.gp_Trsf();
  transform.SetValues(m[0], m[1], m[2], t[0], m[3], m[4], m[5], t[1], m[6], m[7], m[8], t[2]);
  return transform;
}

/** For `Moved`. A moved part is found in a moved whole only when both were given the very same location. */
export const locationOf = (oc: Oc, motion: RigidTransform): TopLoc_Location =>
  new oc.TopLoc_Location(transformation(oc, motion));
