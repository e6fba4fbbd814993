/*
 * Picks the reader by the file name alone and returns its result in one common form. OBJ is
 * decoded to text first, while the other readers get the bytes. Errors from the readers pass
 * through to the caller.
 */
import { read3mf } from "../3mf/read-3mf.ts";
import { detectImportFormat } from "../import-format.ts";
import { readObj } from "../obj/read-obj.ts";
import { readPly } from "../ply/read-ply.ts";
import { readStl } from "../stl/read-stl.ts";

import { singleMeshFile, type ImportedMeshFile, type ReadProgress } from "./imported-mesh-file.ts";

/** The extension tells the format. What is thrown is worded for the user. */
export async function parseMeshFile(
  bytes: Uint8Array,
  fileName: string,
  onProgress: ReadProgress = () => {},
): Promise<ImportedMeshFile> {
  const format = detectImportFormat(fileName);
  if (format === "3mf") return read3mf(bytes, fileName, onProgress);
  if (format === "ply") return readPly(bytes, fileName, onProgress);
  if (format === "obj") return readObj(new TextDecoder().decode(bytes), fileName, onProgress);
  if (format !== "stl") throw new Error(`"${fileName}" is not a mesh file (STL, 3MF, OBJ or PLY)`);
  const file = singleMeshFile(format, fileName, { mesh: readStl(bytes), color: null });
  // `readStl` takes no progress callback, so completion is reported in one go.
  onProgress(1);
  return file;
}
