import { vecAdd, vecAngle, vecScale } from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Wire } from "#kernel/library/oc.ts";
import { wireOf } from "#kernel/library/wires.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";

import { tightestBend, type Station } from "./stations.ts";

/** In radians. A twisted sweep goes through a smaller kink in one piece. */
export const TWIST_CORNER_ANGLE = Math.PI / 18;

/** A curve that winds round the path at about the reach of the profile; the library turns the profile towards it. */
export function twistSpine(context: KernelContext, stations: readonly Station[], reach: number): TopoDS_Wire {
  const { oc } = context;
  if (
    stations.some(
      ({ tangent }, index) => vecAngle(tangent, stations[index + 1]?.tangent ?? tangent) > 2 * TWIST_CORNER_ANGLE,
    )
  ) {
    throw new FeatureError(
      "A twisted sweep needs a smooth path; this path has a sharp corner (round it, or remove the twist)",
    );
  }
  // Beyond the centre of a bend it would run backwards.
  const radius = Math.min(Math.max(1, reach), tightestBend(stations) / 2);
  return failingAs(context, "Sweep twist", () => {
    const curve = interpolatedCurve(
      oc,
      stations.map(({ point, across }) => vecAdd(point, vecScale(across, radius))),
      stations.map(({ share }) => share),
    );
    if (!curve) throw new Error("the twist could not be laid along the path");
    return wireOf(oc, [new oc.BRepBuilderAPI_MakeEdge(curve).Edge()], false);
  });
}
