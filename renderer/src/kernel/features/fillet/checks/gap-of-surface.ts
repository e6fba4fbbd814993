import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** In millimetres: moved so far, faces with a gap enclose as much more or less as the gap is large. */
const STEP = 3;

/**
 * The area that the faces of a solid leave open or cover twice, as seen along each axis. Closed ones enclose the same
 * volume wherever they are.
 */
export function gapOfSurface({ oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">, solid: TopoDS_Shape): Vec3 {
  // The library measures each solid from its own middle, and loose faces from a common one.
  const faces = compoundOf(oc, topologyOf(solid).faces);
  const gapAlong = (x: number, y: number, z: number): number => {
    const move = new oc.gp_Trsf();
    move.SetTranslation(new oc.gp_Vec(x, y, z));
    const moved = faces.Moved(new oc.TopLoc_Location(move), false);
    return quickVolumeOf(oc, compoundOf(oc, [faces, moved.Reversed()]));
  };
  return [gapAlong(STEP, 0, 0), gapAlong(0, STEP, 0), gapAlong(0, 0, STEP)];
}
