import { removeFaces } from "../full-library/shape-operations.ts";
import type { TopoDS_Shape } from "../library/oc.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import { adjacentFaceIndices } from "../topology/adjacent-faces.ts";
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

/**
 * False, with the body as it was, when the faces at these positions can't be taken off. Unless it leaves a part of the
 * time, a step that runs out of it fails, lest a slower machine should make another body.
 */
export async function defeature(edit: BodyEdit, faces: readonly number[], partOfTime?: number): Promise<boolean> {
  const raw = faces.map((index) => edit.faceAt(index).face);
  const removed = await defeatureWithHistory(edit.context, edit.body.shape, raw, await edit.limitOfCall(partOfTime));
  if (!removed || !keepsTheRest(edit, removed, faces)) return false;
  edit.apply(removed);
  return true;
}

/** Where nothing can close the gap, as at the end of a shaft, the library may answer with a scrap of the body. */
function keepsTheRest({ context, body, topology }: BodyEdit, { history }: OperationResult, gap: readonly number[]) {
  const touched = new Set(gap.flatMap((index) => [index, ...adjacentFaceIndices(topology, index)]));
  return topology.faces.every((face, index) => {
    const before = body.faces[index]?.area ?? 0;
    if (touched.has(index)) return true;
    const after = history.modified(face).reduce((sum, image) => {
      return sum + context.describeFace(context.oc.TopoDS.Face(image)).area;
    }, 0);
    return Math.abs(after - before) <= 1e-3 * before;
  });
}
