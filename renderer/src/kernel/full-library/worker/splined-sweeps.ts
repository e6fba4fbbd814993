import type { FullOc } from "./full-oc.ts";
import { pack, unpack, type ShapeBytes } from "./shapes.ts";

/** Makes splines of all extruded and revolved surfaces. */
export const splinedSweeps = (oc: FullOc, bytes: ShapeBytes): ShapeBytes =>
  pack(oc, oc.ShapeCustom.ConvertToBSpline(unpack(oc, bytes), true, true, false, false));
