import type { FullOc, Shape, ShapeAlgorithm } from "./full-oc.ts";
import { faceMapOf, facesOf, pack, type ShapeBytes } from "./shapes.ts";

export interface ShapeWithImages {
  readonly shape: ShapeBytes;
  /** For each face of the sources, one source after the other: the numbers of the faces that it became. */
  readonly images: readonly (readonly number[])[];
}

/** The result of an algorithm that has run, with its history in numbers. */
export function resultWithImages(oc: FullOc, algorithm: ShapeAlgorithm, sources: readonly Shape[]): ShapeWithImages {
  const result = algorithm.Shape();
  const resultFaces = faceMapOf(oc, result);
  const imagesOf = (face: Shape): number[] => {
    const images: Shape[] = [];
    for (const list = algorithm.Modified(face); list.Size() > 0; list.RemoveFirst()) images.push(list.First_1());
    const numbers = (images.length > 0 ? images : [face]).map((image) => resultFaces.FindIndex(image) - 1);
    return numbers.filter((number) => number >= 0);
  };
  return { shape: pack(oc, result), images: sources.flatMap((source) => facesOf(oc, source)).map(imagesOf) };
}
