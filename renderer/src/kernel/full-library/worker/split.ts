/*
 * Cuts shapes along tools and reports what became of the faces of both.
 */
import { resultWithImages, type ShapeWithImages } from "./face-images.ts";
import type { FullOc } from "./full-oc.ts";
import { listOf, unpack, type ShapeBytes } from "./shapes.ts";

/** Null when the library reports errors. */
export function split(oc: FullOc, shapes: readonly ShapeBytes[], tools: readonly ShapeBytes[]): ShapeWithImages | null {
  const targets = shapes.map((bytes) => unpack(oc, bytes));
  const cutters = tools.map((bytes) => unpack(oc, bytes));
  const splitter = new oc.BRepAlgoAPI_Splitter_1();
  splitter.SetArguments(listOf(oc, targets));
  splitter.SetTools(listOf(oc, cutters));
  splitter.Build(new oc.Message_ProgressRange_1());
  // The targets' faces come first in the images: with one target of 6 faces, the first cutter's
  // first face is at index 6.
  return splitter.IsDone() && !splitter.HasErrors() ? resultWithImages(oc, splitter, [...targets, ...cutters]) : null;
}
