/**
 * Derives the import format from the file name's extension alone, whatever its letter case; the
 * content isn't looked at.
 */
export type MeshImportFormat = "stl" | "3mf" | "obj" | "ply";
export type ImportFormat = "orvk" | "step" | "iges" | MeshImportFormat | "dxf" | "dwg";

/**
 * Ids double as extensions; the entries written out are further spellings.
 */
const BY_EXTENSION = new Map<string, ImportFormat>([
  ["stp", "step"],
  ["p21", "step"],
  ["igs", "iges"],
  ...(["orvk", "step", "iges", "stl", "3mf", "obj", "ply", "dxf", "dwg"] as const).map((id) => [id, id] as const),
]);

/** In lower case and without its dot; empty when there is none. */
export const fileExtension = (fileName: string): string => /\.([^./\\]*)$/u.exec(fileName)?.[1]?.toLowerCase() ?? "";

export const detectImportFormat = (fileName: string): ImportFormat | null =>
  BY_EXTENSION.get(fileExtension(fileName)) ?? null;
