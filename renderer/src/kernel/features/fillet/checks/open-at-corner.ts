import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { cornersOf, curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { hasClosedMesh } from "../../combine/has-closed-mesh.ts";

/**
 * Whether the blend leaves a hole at a corner. Where it doesn't find its end, as on the rounded foot of a post, an edge
 * may end beside its corner; the library has the corner's tolerance cover the gap, and calls the solid valid.
 */
export function isOpenAtCorner(
  context: KernelContext,
  before: TopoDS_Shape,
  blended: TopoDS_Shape,
  size: number,
): boolean {
  const { oc } = context;
  const isMuchWider = (measure: (shape: TopoDS_Shape) => number): boolean =>
    measure(blended) > Math.max(size / 10, 2 * measure(before));
  // Where a blend runs out to a point, wide corners are harmless.
  return (
    isMuchWider((shape) => oc.BRep_Tool.MaxTolerance(shape, "TopAbs_VERTEX")) &&
    (isMuchWider((shape) => widestGapAtCorner(oc, shape)) || !hasClosedMesh(context, blended))
  );
}

/** How far an edge ends from its corner, at most. */
const widestGapAtCorner = (oc: Oc, shape: TopoDS_Shape): number =>
  Math.max(
    ...edgesOf(oc, shape).flatMap((edge) => {
      if (oc.BRep_Tool.Degenerated(edge)) return [];
      const corners = cornersOf(oc, edge);
      return curveEnds(oc, edge).map((end) => Math.min(...corners.map((corner) => vecDistance(end, corner))));
    }),
  );
