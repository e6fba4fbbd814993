import { solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

/** Whether something that was joined to the body stands apart from it. */
export const leavesLoosePiece = ({ oc }: KernelContext, before: NamedShape, after: NamedShape): boolean =>
  solidsOf(oc, after.shape).length > Math.max(1, solidsOf(oc, before.shape).length);
