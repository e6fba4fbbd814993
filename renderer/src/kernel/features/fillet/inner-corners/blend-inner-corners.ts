import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { isPlainFillet } from "../blend-options.ts";
import { blendOnce, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { innerCorners } from "./inner-corners.ts";

/** Any will do, as long as no face of usual parts is square to them. */
const AXES: readonly Vec3[] = [
  [1, 1, 1],
  [1, 2, 3],
  [3, -1, 2],
];

/**
 * Goes round the inner corner between an arc and its neighbour, as where the handle of a spanner meets the head. The
 * library's success there hangs on which edge comes first and on the last digits of the coordinates, so it is asked again
 * with others. Null where there is no such corner, or no way helps.
 */
export function blendInnerCorners(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  if ((feature.kind === "fillet" && !isPlainFillet(feature)) || innerCorners(context, selected).length === 0)
    return null;
  for (const axis of [null, ...AXES]) {
    const on = axis ? afterFullTurn(context, selected, axis) : selected;
    // Without a turn the first order has failed already.
    for (const way of axis ? [on, reversed(on)] : [reversed(on)]) {
      const blended = blendOnce(feature, featureOrder, context, way);
      if (typeof blended !== "string") return blended;
    }
  }
  return null;
}

const reversed = (on: SelectedEdges): SelectedEdges => ({ ...on, edges: on.edges.toReversed() });

/** The same edges on a copy that differs by no more than the rounding of its numbers. */
function afterFullTurn({ oc, topologyOf }: KernelContext, selected: SelectedEdges, axis: Vec3): SelectedEdges {
  const { body } = selected;
  const turn = new oc.gp_Trsf();
  turn.SetRotation(new oc.gp_Ax1(new oc.gp_Pnt(0, 0, 0), new oc.gp_Dir(...axis)), 2 * Math.PI);
  const shape = new oc.BRepBuilderAPI_Transform(body.shape, turn, true, false).Shape();
  return { ...selected, body: { ...body, shape }, topology: topologyOf(shape) };
}
