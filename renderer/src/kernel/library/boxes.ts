import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Oc, TopoDS_Shape } from "./oc.ts";

export type Box = readonly [min: Vec3, max: Vec3];

/** Boxes nearer than this count as touching, in millimetres. */
const GAP = 1e-6;

export const areApart = ([minA, maxA]: Box, [minB, maxB]: Box): boolean =>
  minA[0] > maxB[0] + GAP ||
  minB[0] > maxA[0] + GAP ||
  minA[1] > maxB[1] + GAP ||
  minB[1] > maxA[1] + GAP ||
  minA[2] > maxB[2] + GAP ||
  minB[2] > maxA[2] + GAP;

/** Large enough, though seldom exact for curved shapes. */
export function roughBoxOf(oc: Oc, shape: TopoDS_Shape): Box {
  const box = new oc.Bnd_Box();
  oc.BRepBndLib.Add(shape, box, false);
  return [
    [box.GetXMin(), box.GetYMin(), box.GetZMin()],
    [box.GetXMax(), box.GetYMax(), box.GetZMax()],
  ];
}
