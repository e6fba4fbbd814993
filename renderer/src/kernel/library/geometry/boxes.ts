import type { Bnd_Box } from "replicad-opencascadejs";

import type { Box3 } from "#foundation/geometry/box3.ts";

import type { Oc, TopoDS_Shape } from "../oc.ts";

/** Boxes nearer than this count as touching, in millimetres. */
const GAP = 1e-6;

export const areApart = ([minA, maxA]: Box3, [minB, maxB]: Box3): boolean =>
  minA[0] > maxB[0] + GAP ||
  minB[0] > maxA[0] + GAP ||
  minA[1] > maxB[1] + GAP ||
  minB[1] > maxA[1] + GAP ||
  minA[2] > maxB[2] + GAP ||
  minB[2] > maxA[2] + GAP;

/** The library's own box, large enough, though seldom exact for curved shapes. */
export function libraryBoxOf(oc: Oc, shape: TopoDS_Shape): Bnd_Box {
  const box = new oc.Bnd_Box();
  oc.BRepBndLib.Add(shape, box, false);
  return box;
}

export function roughBoxOf(oc: Oc, shape: TopoDS_Shape): Box3 {
  const box = libraryBoxOf(oc, shape);
  return [
    [box.GetXMin(), box.GetYMin(), box.GetZMin()],
    [box.GetXMax(), box.GetYMax(), box.GetZMax()],
  ];
}
