/*
 * Carries out a Delete Face step by trying several ways in turn until one gives a body. General
 * defeaturing comes first, then patches made for holes, fillets and chamfers, then defeaturing
 * once more on a body whose sweeps were rewritten as splines. When all of them fail, the patches
 * are tried again on the real edit, so that their error reaches the user.
 */
import type { DeleteFaceFeature } from "#foundation/model/feature-kinds/direct-edit/delete-face.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { withSplinedSweeps } from "#kernel/operations/shape-operations.ts";

import { editBody, type BodyEdit } from "../body-edit.ts";
import { defeature } from "../defeature.ts";
import { resolveFacesOfOneBody } from "../faces-of-one-body.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

import { patchForDeletedFace } from "./patch-for-face.ts";

const NO_WAY =
  "Delete Face could not remove this face: the neighbouring faces cannot be extended to close the gap (OCCT defeaturing failed), and it is not a hole, fillet or chamfer";
const NO_LIBRARY =
  "Delete Face can remove holes, and fillets or chamfers between two planar faces. Other faces need OCCT's general defeaturing (BRepAlgoAPI_Defeaturing), which is not part of this kernel build";

export async function evaluateDeleteFace(
  { id, faces }: DeleteFaceFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { body, resolved } = resolveFacesOfOneBody(context, state, faces);
  await editBody({ context, state, featureId: id, label: "Delete Face" }, body, async (edit) => {
    const named = resolved.map(({ index }) => index);
    // The other half of a hole would only grow round, and the hole stay.
    const listed = [...new Set([...named, ...named.flatMap((index) => piecesOfRoundFace(edit, index))])];
    // Taken before any change, because the positions in the list belong to the body as it was,
    // while keys can still be looked up afterwards.
    const keys = listed.map((index) => edit.keyAt(index));
    // The first try gets 0.8 of the usual work and of the time left, which keeps a share for the
    // ways after it.
    const isRemoved =
      (await defeature(edit, listed, 0.8)) ||
      (await edit.attempt((trial) => patchOver(trial, listed))) ||
      (await edit.attempt((trial) => defeatureAlongSplines(trial, listed)));
    // Fails again, and says why.
    if (!isRemoved) patchOver(edit, listed);
    if (keys.some((key) => edit.has(key))) edit.fail("Delete Face failed: the face could not be healed away");
  });
}

async function defeatureAlongSplines(edit: BodyEdit, listed: readonly number[]): Promise<boolean> {
  const splined = await withSplinedSweeps(edit.context, edit.body);
  if (!splined) return false;
  // Has to come before the defeaturing, which reads the body from the edit. The listed positions
  // are used again, so they must still mean the same faces.
  edit.take(splined);
  return defeature(edit, listed);
}

function patchOver(edit: BodyEdit, listed: readonly number[]): true {
  const { context, featureId } = edit;
  const patches = listed.flatMap((index, position) => {
    const earlier = new Set(listed.slice(0, position));
    // One patch fills a whole hole, so a later half of it adds none. With both halves at positions
    // 0 and 1 and a fillet at 2, the pieces are named fill:0 and fill:2.
    if (piecesOfRoundFace(edit, index).some((piece) => earlier.has(piece))) return [];
    const { shape, add } =
      patchForDeletedFace(edit, index) ?? edit.fail(context.fullLibrary.isAvailable ? NO_WAY : NO_LIBRARY);
    return { add, piece: keyNewShapeBy(context, shape, () => `${featureId}:fill:${position}`) };
  });
  try {
    for (const { add, piece } of patches) if (add) edit.combine(piece, "join");
    // Cuts come after all the joins, so they also go through material that a join has just added.
    for (const { add, piece } of patches) if (!add) edit.combine(piece, "cut");
  } catch (error) {
    if (endsAttempts(context.oc, error)) throw error;
    // Running out of time must show as that and not as a failed patch.
    context.clock.requireTime();
    edit.fail(`Delete Face failed: ${context.describeError(error)}`);
  }
  return true;
}
