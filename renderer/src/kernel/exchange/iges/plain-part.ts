import type { GeomAbs_SurfaceType } from "replicad-opencascadejs";

import { withPlainSplines } from "#foundation/formats/step/splines/plain-splines.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { withPlainSweeps } from "#kernel/operations/shape-operations.ts";
import { inOrderOf } from "#kernel/operations/solids/sew-faces.ts";

import type { ImportedPart } from "../imported-part.ts";
import { isValidSolid } from "../repair-parts.ts";
import { solidsOrSheet } from "../step/solids-or-sheet.ts";
import { StepReader } from "../step/step-reader.ts";
import { writeStepShape } from "../step/write-step-shape.ts";

/** In parts of the volume: far more than plain surfaces differ from their splines, and less than any lost face. */
const SAME_VOLUME = 1e-5;

/** The part with plain surfaces and curves where its swept surfaces and splines are that; or as it is. */
export async function plainPart(context: KernelContext, part: ImportedPart): Promise<ImportedPart> {
  const { oc } = context;
  const has = (shape: TopoDS_Shape, type: GeomAbs_SurfaceType) =>
    facesOf(oc, shape).some((face) => new oc.BRepAdaptor_Surface(face, false).GetType() === type);
  const { shape } = part;
  const unswept = has(shape, "GeomAbs_SurfaceOfRevolution") ? await replaced(context, shape, withPlainSweeps) : shape;
  if (has(unswept, "GeomAbs_BSplineSurface")) {
    return { ...part, shape: await replaced(context, unswept, withoutSplines) };
  }
  // Swept surfaces are trimmed by splines, along which no wall can be built.
  const hasSplineEdges = edgesOf(oc, unswept).some(
    (edge) => !oc.BRep_Tool.Degenerated(edge) && new oc.BRepAdaptor_Curve(edge).GetType() === "GeomAbs_BSplineCurve",
  );
  return { ...part, shape: hasSplineEdges ? await replaced(context, unswept, withoutSplineEdges) : unswept };
}

/** What is made of the shape, if nothing but the description of its faces and edges has changed. */
async function replaced(
  context: KernelContext,
  shape: TopoDS_Shape,
  replace: (context: KernelContext, shape: TopoDS_Shape) => TopoDS_Shape | null | Promise<TopoDS_Shape | null>,
): Promise<TopoDS_Shape> {
  const { oc, isFailure, volumeOf } = context;
  try {
    const plain = await replace(context, shape);
    const volume = volumeOf(shape);
    const isSame =
      plain !== null &&
      facesOf(oc, plain).length === facesOf(oc, shape).length &&
      Math.abs(volumeOf(plain) - volume) <= SAME_VOLUME * Math.abs(volume) &&
      isValidSolid(context, plain);
    return isSame ? plain : shape;
  } catch (error) {
    if (isFailure(error)) throw error;
    return shape;
  }
}

/** Later steps know the faces by their order. */
function withoutSplineEdges(context: KernelContext, shape: TopoDS_Shape): TopoDS_Shape | null {
  const plain = withoutSplines(context, shape);
  return plain && inOrderOf(context.oc, plain, facesOf(context.oc, shape));
}

/** By way of a STEP file. */
function withoutSplines({ oc }: KernelContext, shape: TopoDS_Shape): TopoDS_Shape | null {
  const file = writeStepShape(oc, shape);
  const text = file && withPlainSplines(new TextDecoder().decode(file));
  const read = text ? StepReader.open(oc, new TextEncoder().encode(text))?.transferAll() : null;
  const [plain = null, second] = read ? solidsOrSheet(oc, read) : [];
  return second ? null : plain;
}
