import type { BodyEdit } from "../body-edit.ts";

import { putFilletsBack } from "./put-back.ts";
import { isFilletBetweenPlanes, takeFilletsOff } from "./take-off.ts";

/**
 * Makes the fillet anew: moved like another round face, it would stand out of the faces that it rounds, or leave grooves
 * beside them. Answers false for any other face, and where the fillet doesn't come off.
 */
export async function resizeFillet(edit: BodyEdit, index: number, radius: number): Promise<boolean> {
  if (!isFilletBetweenPlanes(edit, index)) return false;
  const key = edit.keyAt(index);
  const sharp = edit.branch();
  const removed = await takeFilletsOff(sharp, [index]);
  if (!removed) return false;
  const fillets = removed.fillets.map((fillet) => (fillet.name.key === key ? { ...fillet, radius } : fillet));
  const hasRoom = await sharp.attempt((trial) => {
    putFilletsBack(trial, { ...removed, fillets });
    return true;
  });
  if (!hasRoom) edit.fail("Offset Face failed: there is no room for a fillet of that size; try a smaller one");
  edit.take(sharp.body);
  return true;
}
