import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { hasFaces } from "#kernel/library/shapes.ts";
import type { CombineOperation, KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { haveCommonInside, liesInside } from "./common-inside.ts";

/** An idle operation took no notice of the tool. */
export type ResultProblem = "invalid" | "idle";

/** Of the volumes. */
const TOLERANCE = 1e-4;

/** Why the shape can't be what the operation leaves of the target and the tool. */
export function problemWith(
  context: KernelContext,
  target: NamedShape,
  tool: NamedShape,
  operation: CombineOperation,
  shape: TopoDS_Shape,
): ResultProblem | undefined {
  const { oc, isSolidValid, volumeOf } = context;
  if (!hasFaces(oc, shape)) {
    // Shapes that are apart have nothing in common, and a large tool leaves nothing.
    const mayBeEmpty = {
      join: () => false,
      cut: () => liesInside(context, target, tool),
      intersect: () => !haveCommonInside(context, target, tool),
    }[operation]();
    return mayBeEmpty ? undefined : "invalid";
  }
  if (!isSolidValid(shape)) return "invalid";
  const [result, a, b] = [volumeOf(shape), volumeOf(target.shape), volumeOf(tool.shape)];
  /** What the target and the tool share, if the result is right. */
  const common = { join: a + b - result, cut: a - result, intersect: result }[operation];
  const smaller = Math.min(a, b);
  const slack = TOLERANCE * (a + b);
  if (common < -slack || common > smaller + slack) return "invalid";
  return common < TOLERANCE * smaller && operation !== "intersect" && haveCommonInside(context, target, tool)
    ? "idle"
    : undefined;
}
