import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

const FILE = "written.step";

/** All that a file holds as one shape in millimetres, without names or structure. */
export function readStepShape(oc: Oc, file: Uint8Array): TopoDS_Shape {
  oc.FS.writeFile(`/${FILE}`, file);
  const reader = new oc.STEPControl_Reader();
  const status = reader.ReadFile(FILE);
  oc.FS.unlink(`/${FILE}`);
  if (status !== "IFSelect_RetDone") throw new Error(`The STEP file can't be read: ${status}`);
  reader.TransferRoots(new oc.Message_ProgressRange());
  return reader.OneShape();
}
