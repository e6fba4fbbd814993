import { resultWithImages, type ShapeWithImages } from "./face-images.ts";
import type { FullOc } from "./full-oc.ts";
import { facesOf, unpack, type ShapeBytes } from "./shapes.ts";

/** Extends the neighbours of the faces until they close the gap; null unless all of the faces are gone. */
export function removeFaces(oc: FullOc, bytes: ShapeBytes, faceNumbers: readonly number[]): ShapeWithImages | null {
  const shape = unpack(oc, bytes);
  const faces = facesOf(oc, shape);
  const unwanted = faceNumbers.flatMap((number) => faces[number] ?? []);
  const removal = new oc.BRepAlgoAPI_Defeaturing();
  removal.SetShape(shape);
  for (const face of unwanted) removal.AddFaceToRemove(face);
  removal.SetToFillHistory(true);
  removal.Build(new oc.Message_ProgressRange_1());
  const isDone = removal.IsDone() && !removal.HasErrors() && unwanted.every((face) => removal.IsDeleted(face));
  return isDone ? resultWithImages(oc, removal, [shape]) : null;
}
