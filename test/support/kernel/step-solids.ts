/** STEP files as the library's own reader finds them. */
import { readStepShape } from "#kernel/exchange/step/read-step-shape.ts";
import { withArena } from "#kernel/library/arena.ts";
import { contains, solidsOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";

import { emptyModel } from "./kernel-context.ts";

const { oc, volumeOf, boundsOf } = emptyModel().context;

/** Of each solid the volume, then the lowest and the highest corner. */
export const solidsInStep = (file: Uint8Array): readonly (readonly number[])[] =>
  withArena(() => solidsOf(oc, readStepShape(oc, file)).map((solid) => [volumeOf(solid), boundsOf(solid)].flat(2)));

/** A file with a face outside its solids is not valid. */
export const judgeStep = (file: Uint8Array) =>
  withArena(() => {
    const shape = readStepShape(oc, file);
    const solids = solidsOf(oc, shape);
    return {
      valid: isValidShape(oc, shape) && !contains(oc, shape, "TopAbs_FACE", "TopAbs_SOLID"),
      solids: solids.length,
      volume: solids.reduce((sum, solid) => sum + volumeOf(solid), 0),
    };
  });
