import { errorText } from "#foundation/basics/text/error-text.ts";

import type { ImportedDrawing } from "../drawings/drawing-entity.ts";
import { readDxfDrawing } from "../dxf/read-dxf.ts";

import { loadDxfDwgLibrary } from "./dwg-library.ts";
import { dwgVersionOf } from "./dwg-version.ts";

/** The message is for the user. */
class DwgReadError extends Error {}

const RELEASE_14 = "AC1014";

export async function readDwgDrawing(bytes: Uint8Array): Promise<ImportedDrawing> {
  const version = dwgVersionOf(bytes);
  if (version === null) throw new DwgReadError("This is not a DWG file (no AutoCAD version at its start)");
  if (version < RELEASE_14) {
    throw new DwgReadError(
      `This DWG is from AutoCAD R13 or older (${version}); open it in a CAD program and save it as DXF or a newer DWG`,
    );
  }
  return { ...readDxfDrawing(await readDwgAsDxf(bytes)), version };
}

async function readDwgAsDxf(bytes: Uint8Array): Promise<string> {
  const { DwgReader, DxfWriter } = await loadDxfDwgLibrary();
  const pieces: string[] = [];
  try {
    // The reader takes a whole buffer, and writes into it.
    const document = DwgReader.readFromStream(new Uint8Array(bytes).buffer);
    DxfWriter.writeToStream({ write: (text: string) => void pieces.push(text) }, document);
  } catch (error) {
    throw new DwgReadError(`The DWG could not be read (${errorText(error)}); save it as DXF and import that`);
  }
  return pieces.join("");
}
