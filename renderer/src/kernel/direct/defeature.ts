import { removeFaces } from "../full-library/shape-operations.ts";
import type { TopoDS_Shape } from "../library/oc.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import type { OperationResult } from "../topology/operation-history.ts";

import type { BodyEdit } from "./body-edit.ts";

/** Takes faces off a solid and extends their neighbours over the gap. Null whenever that gives no sound solid in time. */
export async function defeatureWithHistory(
  context: KernelContext,
  shape: TopoDS_Shape,
  faces: readonly TopoDS_Shape[],
  limitMs?: number,
): Promise<OperationResult | null> {
  try {
    const removed = await removeFaces(context, shape, faces, limitMs);
    return removed && context.isSolidValid(removed.shape) ? removed : null;
  } catch (error) {
    if (context.isFailure(error)) throw error;
    return null;
  }
}

/** False, with the body as it was, when the faces at these positions can't be taken off. */
export async function defeature(edit: BodyEdit, faces: readonly number[]): Promise<boolean> {
  const raw = faces.map((index) => edit.faceAt(index).face);
  const removed = await defeatureWithHistory(edit.context, edit.body.shape, raw, edit.timeLeftMs);
  if (removed) edit.apply(removed);
  return removed !== null;
}
