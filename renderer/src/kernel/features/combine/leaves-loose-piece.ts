import { solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

/** Whether the body has come apart, or something that was joined to it stands apart. */
export const leavesLoosePiece = ({ oc }: KernelContext, before: NamedShape, after: NamedShape): boolean =>
  solidsOf(oc, after.shape).length > Math.max(1, solidsOf(oc, before.shape).length);
