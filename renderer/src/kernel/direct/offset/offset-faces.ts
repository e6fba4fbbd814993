import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { areParallel } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { isSide } from "../fillets/sides-and-fillets.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { takeFilletsOff, type TakeOffOptions } from "../fillets/take-off.ts";

import { checkRoundFaceOffset } from "./check-round-face-offset.ts";
import { hasSideWalls, offsetSharpFaces, WALLED } from "./offset-sharp-faces.ts";
import { slideSlotEnds } from "./slide-slot-ends.ts";
import { slotEndAt } from "./slot-end.ts";
import { trimPassedFillets } from "./trim-passed-fillets.ts";
import { beside, wholeFaces, type Pieces } from "./whole-faces.ts";

const LEFT = "The face was moved past a fillet at its neighbours, and a part of that is left";

/** Moves the faces with these base keys along their normals; their neighbours, and the fillets between, follow. */
export async function offsetFaces(edit: BodyEdit, keys: readonly string[], distance: number): Promise<void> {
  const faces = wholeFaces(edit, keys);
  for (const [index = -1] of faces) if (!slotEndAt(edit, index)?.span) checkRoundFaceOffset(edit, index, distance);
  const hasEdges = ([index = -1]: Pieces) => isSide(edit, index);
  let surprises: ReadonlySet<string> = new Set();
  const underFillets = async (trial: BodyEdit, options: TakeOffOptions): Promise<boolean> => {
    const fillets = await takeFilletsOff(trial, faces.flat(), options);
    if (!fillets) return false;
    surprises = await offsetTrimmed(trial, keys, distance);
    putFilletsBack(trial, fillets);
    return true;
  };
  const way = commonNormal(edit, faces);
  // Fillets that were not made so come back in scraps.
  const asWhole = async (trial: BodyEdit, options: TakeOffOptions): Promise<boolean> =>
    (await underFillets(trial, { withCrossing: false, ...options })) &&
    trial.body.faces.length <= edit.body.faces.length;
  const hasFollowed =
    faces.every(hasEdges) &&
    ((await edit.attempt((trial) => underFillets(trial, { withCrossing: true }))) ||
      (await edit.attempt((trial) => underFillets(trial, { withCrossing: false }))) ||
      // The fillets of a pocket don't come off at once. Rounded walls along the way only get longer or shorter.
      (way !== null && (await edit.attempt((trial) => asWhole(trial, { exceptAlong: way })))) ||
      (await edit.attempt((trial) => asWhole(trial, { inTurns: true }))));
  if (!hasFollowed) {
    const before = edit.branch();
    surprises = await offsetTrimmed(edit, keys, distance);
    // The fillets beside the moved face have no room, or don't come off, so it went without them.
    if (hasSideWalls(edit) && hasFillets(before, faces)) surprises = new Set([...surprises, WALLED]);
  }
  for (const surprise of surprises) edit.context.warn(surprise);
}

/** As `offsetSharpFaces`, but fillets that the faces run into end there. */
async function offsetTrimmed(edit: BodyEdit, keys: readonly string[], distance: number): Promise<ReadonlySet<string>> {
  const before = edit.branch();
  const surprises = await offsetSharpFaces(edit, slideSlotEnds(edit, keys, distance), distance);
  const isTrimmed = await edit.attempt((trial) => keys.every((key) => trimPassedFillets(before, trial, key, distance)));
  return isTrimmed ? surprises : new Set([...surprises, LEFT]);
}

function commonNormal(edit: BodyEdit, faces: readonly Pieces[]): Vec3 | null {
  const [first, ...others] = faces.map(([index = -1]) => edit.faceAt(index).geom.normal);
  return first && others.every((other) => other && areParallel(first, other)) ? first : null;
}

const hasFillets = (edit: BodyEdit, faces: readonly Pieces[]): boolean =>
  beside(faces.flat(), (index) => smoothNeighbours(edit, index)).some((other) => !isSide(edit, other));
