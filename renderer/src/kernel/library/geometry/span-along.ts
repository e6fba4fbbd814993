import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rotationAboutPoint, turnBetween } from "#foundation/geometry/placement.ts";

import type { Oc, TopoDS_Shape } from "../oc.ts";
import { locationOf } from "../transformation.ts";

/** How far the shape reaches from the point along the direction. Exact: samples would miss the crest of an arc. */
export function spanAlong(
  oc: Oc,
  shape: TopoDS_Shape,
  point: Vec3,
  direction: Vec3,
): readonly [least: number, most: number] {
  const upright = locationOf(oc, rotationAboutPoint(turnBetween(direction, [0, 0, 1]), point));
  const box = new oc.Bnd_Box();
  oc.BRepBndLib.AddOptimal(shape.Moved(upright, false), box, false, false);
  box.SetGap(0);
  return [box.GetZMin() - point[2], box.GetZMax() - point[2]];
}
