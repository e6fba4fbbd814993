import { unsharedCopy } from "#kernel/full-library/shape-bytes.ts";
import { writtenFile } from "#kernel/library/memory-files.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

/** The shape alone as a file, without a name; null where the library can't write it. */
export function writeStepShape(oc: Oc, shape: TopoDS_Shape): Uint8Array | null {
  const writer = new oc.STEPControl_Writer();
  // The writer changes the faces that it writes.
  writer.Transfer(unsharedCopy(oc, shape), "STEPControl_AsIs", true, new oc.Message_ProgressRange());
  return writtenFile(oc.FS, (path) => writer.Write(path) === "IFSelect_RetDone");
}
