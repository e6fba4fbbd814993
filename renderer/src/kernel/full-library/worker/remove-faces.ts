import { isDoneWithinCalls } from "./call-limit.ts";
import { resultWithImages, type ShapeWithImages } from "./face-images.ts";
import type { FullOc } from "./full-oc.ts";
import { facesOf, unpack, type ShapeBytes } from "./shapes.ts";

/**
 * What works at all takes up to 80 million, mostly fewer than 10; what takes more goes on for minutes and then fails.
 * That many take 15 s on an idle machine.
 */
const MOST_CALLS = 150e6;

/** Extends the neighbours of the faces until they close the gap; null unless all of the faces are gone. */
export function removeFaces(
  oc: FullOc,
  bytes: ShapeBytes,
  faceNumbers: readonly number[],
  /** How much of the usual work it may take. */
  part: number,
): ShapeWithImages | null {
  const shape = unpack(oc, bytes);
  const faces = facesOf(oc, shape);
  const unwanted = faceNumbers.flatMap((number) => faces[number] ?? []);
  const removal = new oc.BRepAlgoAPI_Defeaturing();
  removal.SetShape(shape);
  for (const face of unwanted) removal.AddFaceToRemove(face);
  removal.SetToFillHistory(true);
  const progress = new oc.Message_ProgressRange_1();
  // To start the library again takes as long as most searches.
  if (!isDoneWithinCalls(oc, part * MOST_CALLS, () => removal.Build(progress))) return null;
  const isDone = removal.IsDone() && !removal.HasErrors() && unwanted.every((face) => removal.IsDeleted(face));
  return isDone ? resultWithImages(oc, removal, [shape]) : null;
}
