/*
 * Does one piece of import work, with the reader or builder chosen by `work.type`, and labels the
 * result so that the client can check it. Progress is reported for mesh files alone.
 */
import { drawingToSketchFeature } from "#foundation/formats/drawings/to-sketch.ts";
import { readDwgDrawing } from "#foundation/formats/dwg/read-dwg.ts";
import { readDxfBytes } from "#foundation/formats/dxf/read-dxf.ts";
import type { ReadProgress } from "#foundation/formats/mesh-files/imported-mesh-file.ts";
import { parseMeshFile } from "#foundation/formats/mesh-files/read-mesh-file.ts";

import { drawingGapLines } from "../imports/drawing-gaps.ts";
import { prepareSolidRequest } from "../mesh-to-solid/preparation/prepare-solid.ts";

import type { ImportResult, ImportWork } from "./messages.ts";

/** The same in the worker and where there is none. */
export async function doImportWork(work: ImportWork, onProgress?: ReadProgress): Promise<ImportResult> {
  if (work.type === "mesh") return { type: "mesh", result: await parseMeshFile(work.bytes, work.fileName, onProgress) };
  if (work.type === "solid") return { type: "solid", ...prepareSolidRequest(work.positions, work.request) };
  if (work.type === "sketch") {
    const drawn = drawingToSketchFeature(work.step);
    // The gaps are measured on the finished sketch, not on the drawing, so they are in the
    // sketch's millimetres.
    return { type: "sketch", ...drawn, gapLines: drawingGapLines(drawn.feature.entities) };
  }
  // Only "dxf" and "dwg" are left here. Both end as the same kind of drawing, hence the one result
  // type.
  return { type: "dxf", drawing: work.type === "dwg" ? await readDwgDrawing(work.bytes) : readDxfBytes(work.bytes) };
}
