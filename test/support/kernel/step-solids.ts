/** The solids in a STEP file as the library's own reader finds them: volume, then the lowest and the highest corner. */
import { withArena } from "#kernel/library/arena.ts";
import { solidsOf } from "#kernel/library/shapes.ts";

import { emptyModel } from "./kernel-context.ts";

const { oc, volumeOf, boundsOf } = emptyModel().context;

export const solidsInStep = (file: Uint8Array): readonly (readonly number[])[] =>
  withArena(() => {
    oc.FS.writeFile("/read.step", file);
    const reader = new oc.STEPControl_Reader();
    const status = reader.ReadFile("read.step");
    if (status !== "IFSelect_RetDone") throw new Error(`The library can't read the file: ${status}`);
    reader.TransferRoots(new oc.Message_ProgressRange());
    return solidsOf(oc, reader.OneShape()).map((solid) => [volumeOf(solid), boundsOf(solid)].flat(2));
  });
