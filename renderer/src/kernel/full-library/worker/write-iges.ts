import { writtenFile } from "#kernel/library/memory-files.ts";
import type { IgesExportOptions } from "#kernel/protocol/export-options.ts";

import { isLibraryException, type FullOc, type Shape } from "./full-oc.ts";
import { facesOf, unpack, type ShapeBytes } from "./shapes.ts";
import { turnOffsetTori } from "./turn-offset-tori.ts";

export function writeIges(oc: FullOc, shapes: readonly ShapeBytes[], options: IgesExportOptions): Uint8Array {
  const { unit = "mm", mode } = options;
  const asSolids = mode === "brep";

  oc.IGESControl_Controller.Init();
  oc.Interface_Static.SetCVal("xstep.cascade.unit", "MM");
  const writer = new oc.IGESControl_Writer_2(unit.toUpperCase(), asSolids ? 1 : 0);
  for (const bytes of shapes) {
    const body = unpack(oc, bytes);
    turnOffsetTori(oc, body);
    // The library can't write surfaces that are told by their distance from others, as those of hollowed bodies may be.
    const shape = oc.ShapeCustom.ConvertToBSpline(body, false, false, true, false);
    const split = asSolids ? null : splitClosedFaces(oc, shape);
    // Split faces need their curves in space only; a whole ball would be lost without those on its surface.
    oc.Interface_Static.SetIVal("write.surfacecurve.mode", split ? 0 : 1);
    if (!writer.AddShape(split ?? shape, new oc.Message_ProgressRange_1())) {
      throw new Error("OCCT could not convert a body to IGES");
    }
  }
  writer.ComputeModel();
  const file = writtenFile(oc.FS, (path) => writer.Write_2(path, false));
  if (!file) throw new Error("OCCT could not write the IGES file");
  return file;
}

/** As a trimmed surface, a face that is closed in both directions would lose its boundary. */
function splitClosedFaces(oc: FullOc, shape: Shape): Shape | null {
  const isDoublyClosed = (face: Shape): boolean => {
    const surface = new oc.BRepAdaptor_Surface_2(oc.TopoDS.Face_1(face), true);
    return surface.IsUClosed() && surface.IsVClosed();
  };
  try {
    if (!facesOf(oc, shape).some(isDoublyClosed)) return null;
    const divider = new oc.ShapeUpgrade_ShapeDivideClosed(shape);
    divider.SetNbSplitPoints(1);
    divider.Perform(true);
    const result = divider.Result();
    return result.IsNull() ? null : result;
  } catch (error) {
    if (isLibraryException(error)) return null;
    throw error;
  }
}
