/*
 * Carries shapes in and out of the library through files in its memory, and numbers their faces.
 * `facesOf` and `faceMapOf` share one order, on which the operations' face numbers rest.
 */
import { readAsFile, writtenFile } from "#kernel/library/memory-files.ts";

import type { FullOc, Shape, ShapeList, ShapeMap } from "./full-oc.ts";

/** A shape on its way between the two libraries. Its faces have the same numbers on both sides. */
export type ShapeBytes = Uint8Array;

export function unpack(oc: FullOc, bytes: ShapeBytes): Shape {
  const shape = new oc.TopoDS_Shape();
  readAsFile(oc.FS, bytes, (path) => oc.BinTools.Read_2(shape, path, new oc.Message_ProgressRange_1()));
  // A shape that is still null shows that nothing was read into it.
  if (shape.IsNull()) throw new Error("the shape could not be handed over");
  return shape;
}

export function pack(oc: FullOc, shape: Shape): ShapeBytes {
  const bytes = writtenFile(oc.FS, (path) => oc.BinTools.Write_3(shape, path, new oc.Message_ProgressRange_1()));
  if (!bytes) throw new Error("the shape could not be handed back");
  return bytes;
}

/**
 * A face that occurs several times in the shape gets one number, that of its first occurrence.
 */
export function faceMapOf(oc: FullOc, shape: Shape): ShapeMap {
  const faces = new oc.TopTools_IndexedMapOfShape_1();
  oc.TopExp.MapShapes_1(shape, oc.TopAbs_ShapeEnum.TopAbs_FACE, faces);
  return faces;
}

export function facesOf(oc: FullOc, shape: Shape): readonly Shape[] {
  const faces = faceMapOf(oc, shape);
  // Key 1 becomes element 0, so element n is the face for which `FindIndex(face) - 1` gives n.
  return Array.from({ length: faces.Extent() }, (_, index) => faces.FindKey(index + 1));
}

export function listOf(oc: FullOc, shapes: readonly Shape[]): ShapeList {
  const list = new oc.TopTools_ListOfShape_1();
  for (const shape of shapes) list.Append_1(shape);
  return list;
}
