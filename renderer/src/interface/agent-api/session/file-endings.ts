/*
 * Maps file endings to media types and refuses a path whose ending belongs to a different type
 * than the one about to be written.
 */
import { DRAWING_FORMATS, drawingExportFormats } from "#foundation/formats/drawings/drawing-formats.ts";
import { meshExportFormats } from "#foundation/formats/mesh-files/mesh-formats.ts";

import { ApiError } from "../errors/api-error.ts";

export const PROJECT_MEDIA_TYPE = "application/x-orvk";

const MEDIA_TYPES: ReadonlyMap<string, string> = new Map([
  ["orvk", PROJECT_MEDIA_TYPE],
  ...Object.values(meshExportFormats).map(({ extension, mediaType }) => [extension, mediaType] as const),
  ...DRAWING_FORMATS.map((format) => [format, drawingExportFormats[format].mediaType] as const),
  ["step", "model/step"],
  ["stp", "model/step"],
  ["igs", "model/iges"],
  ["iges", "model/iges"],
  ["png", "image/png"],
  ["zip", "application/zip"],
]);

/** A file of another kind would hide there, and most likely replace one that the client still needs. */
export function refuseOtherEnding(path: string, mediaType: string): void {
  // Takes what follows the last dot of the last path segment, in lower case: "a.b/Board.3MF" gives
  // "3mf", and "a.b/board" gives an empty string.
  const ending = /\.([^./\\]+)$/u.exec(path)?.[1]?.toLowerCase() ?? "";
  // Endings that the map doesn't know are let through.
  const known = MEDIA_TYPES.get(ending);
  if (known === undefined || known === mediaType) return;
  // The map keeps its order, so "model/step" suggests "step" rather than "stp".
  const own = [...MEDIA_TYPES].find(([, type]) => type === mediaType)?.[0];
  throw new ApiError("invalidParams", `"${path}" ends like a file of another kind`, {
    hint: own === undefined ? `This one is ${mediaType}.` : `End the path in ".${own}".`,
  });
}
