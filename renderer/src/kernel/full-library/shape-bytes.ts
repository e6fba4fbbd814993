import { readAsFile, writtenFile } from "#kernel/library/memory-files.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

import type { ShapeBytes } from "./worker/shapes.ts";

export function shapeToBytes(oc: Oc, shape: TopoDS_Shape): ShapeBytes {
  const bytes = writtenFile(oc.FS, (path) => oc.BinTools.Write(shape, path, new oc.Message_ProgressRange()));
  if (!bytes) throw new Error("the shape could not be handed over");
  return bytes;
}

export function shapeFromBytes(oc: Oc, bytes: ShapeBytes): TopoDS_Shape {
  const shape = new oc.TopoDS_Shape();
  readAsFile(oc.FS, bytes, (path) => oc.BinTools.Read(shape, path, new oc.Message_ProgressRange()));
  if (shape.IsNull()) throw new Error("the shape could not be handed back");
  return shape;
}

/** With surfaces and curves of its own, which other copies share with the shape. The parts keep their order. */
export const unsharedCopy = (oc: Oc, shape: TopoDS_Shape): TopoDS_Shape => shapeFromBytes(oc, shapeToBytes(oc, shape));
