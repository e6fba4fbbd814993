import { isTorn } from "#kernel/library/geometry/is-torn.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { hasFaces } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { Combination } from "./combination.ts";
import { haveCommonInside, liesInside } from "./common-inside.ts";
import type { CommonEstimate } from "./estimate-common.ts";

/** An idle operation took no notice of the tool; a wrong one gave a sound solid, but with parts missing or left over. */
export type ResultProblem = "invalid" | "idle" | "wrong";

/** Of the volumes. */
const TOLERANCE = 1e-4;
/** Between faces that meet, in millimetres: ten times what the widest fuzzy tolerance leaves. */
const WIDEST_GAP = 0.1;

/** What the target and the tool have in common, if the shape is right. */
export function sharedVolume(
  { oc, volumeOf }: KernelContext,
  { target, tool, operation }: Combination,
  shape: TopoDS_Shape,
): number {
  const [a, b, result] = [volumeOf(target.shape), volumeOf(tool.shape), hasFaces(oc, shape) ? volumeOf(shape) : 0];
  return { join: a + b - result, cut: a - result, intersect: result }[operation];
}

/** Whether the target and the tool are large enough to have that volume in common. */
export function canShare({ volumeOf }: KernelContext, { target, tool }: Combination, volume: number): boolean {
  const [a, b] = [volumeOf(target.shape), volumeOf(tool.shape)];
  const slack = TOLERANCE * (a + b);
  return volume >= -slack && volume <= Math.min(a, b) + slack;
}

/** Why the shape can't be what the operation leaves of the target and the tool. */
export function problemWith(
  context: KernelContext,
  combination: Combination,
  shape: TopoDS_Shape,
  expected: CommonEstimate | undefined,
): ResultProblem | undefined {
  const { oc, isSolidValid, volumeOf } = context;
  const { target, tool, operation } = combination;
  const shared = () => sharedVolume(context, combination, shape);
  if (!hasFaces(oc, shape)) {
    // Shapes that are apart have nothing in common, and a large tool leaves nothing.
    const mayBeEmpty = {
      join: () => false,
      cut: () => liesInside(context, target, tool),
      intersect: () => !haveCommonInside(context, target, tool),
    }[operation]();
    return mayBeEmpty && !expected?.refutes(shared()) ? undefined : "invalid";
  }
  if (!isSolidValid(shape) || isTorn(oc, shape, [target.shape, tool.shape], WIDEST_GAP)) return "invalid";
  const common = shared();
  if (!canShare(context, combination, common)) return "invalid";
  const smaller = Math.min(volumeOf(target.shape), volumeOf(tool.shape));
  if (common < TOLERANCE * smaller && operation !== "intersect" && haveCommonInside(context, target, tool))
    return "idle";
  return expected?.refutes(common) ? "wrong" : undefined;
}
