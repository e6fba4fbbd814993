import { withPlainSplines } from "#foundation/formats/step/splines/plain-splines.ts";

import { writtenFile } from "../../library/memory-files.ts";
import type { Oc, TopoDS_Shape } from "../../library/oc.ts";
import { facesOf } from "../../library/shapes.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import type { ImportedPart } from "../imported-part.ts";
import { isValidSolid } from "../repair-parts.ts";
import { solidsOrSheet } from "../step/solids-or-sheet.ts";
import { StepReader } from "../step/step-reader.ts";

/** In parts of the volume: far more than plain surfaces differ from their splines, and less than any lost face. */
const SAME_VOLUME = 1e-5;

/** The part with plain surfaces and curves where its splines are that, by way of a STEP file; or as it is. */
export function plainPart(context: KernelContext, part: ImportedPart): ImportedPart {
  const { oc, isFailure, volumeOf } = context;
  const faces = facesOf(oc, part.shape);
  if (!faces.some((face) => new oc.BRepAdaptor_Surface(face, false).GetType() === "GeomAbs_BSplineSurface"))
    return part;
  try {
    const shape = plainShape(oc, part.shape);
    const volume = volumeOf(part.shape);
    const isSame =
      shape !== null &&
      facesOf(oc, shape).length === faces.length &&
      Math.abs(volumeOf(shape) - volume) <= SAME_VOLUME * Math.abs(volume) &&
      isValidSolid(context, shape);
    return isSame ? { ...part, shape } : part;
  } catch (error) {
    if (isFailure(error)) throw error;
    return part;
  }
}

function plainShape(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape | null {
  const writer = new oc.STEPControl_Writer();
  writer.Transfer(shape, "STEPControl_AsIs", true, new oc.Message_ProgressRange());
  const file = writtenFile(oc.FS, (path) => writer.Write(path) === "IFSelect_RetDone");
  const text = file && withPlainSplines(new TextDecoder().decode(file));
  const read = text ? StepReader.open(oc, new TextEncoder().encode(text))?.transferAll() : null;
  const [plain = null, second] = read ? solidsOrSheet(oc, read) : [];
  return second ? null : plain;
}
