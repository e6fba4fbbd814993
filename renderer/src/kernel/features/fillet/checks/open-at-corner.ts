import type { TopoDS_Shape } from "#kernel/library/oc.ts";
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
  const reachOf = (shape: TopoDS_Shape): number => context.oc.BRep_Tool.MaxTolerance(shape, "TopAbs_VERTEX");
  // Where a blend runs out to a point, wide corners are harmless.
  return reachOf(blended) > Math.max(size / 10, 2 * reachOf(before)) && !hasClosedMesh(context, blended);
}
