/*
 * Reads a DWG by letting the library write it out as DXF text, which then takes the same way as an
 * imported DXF. The version at the start is checked before the library is loaded. A failure of the
 * library ends the import with a message for the user, while single unreadable objects only add a
 * warning.
 */
import { countLabel } from "#foundation/basics/text/count-text.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";

import type { ImportedDrawing } from "../drawings/drawing-entity.ts";
import { readDxfDrawing } from "../dxf/read-dxf.ts";

import { loadDxfDwgLibrary } from "./dwg-library.ts";
import { dwgVersionOf } from "./dwg-version.ts";
import { DAMAGED, guardedCopy } from "./guard-reader.ts";

/** The message is for the user. */
class DwgReadError extends Error {}

const couldNotRead = (reason: string): DwgReadError =>
  new DwgReadError(`The DWG could not be read (${reason}); save it as DXF and import that`);

const RELEASE_14 = "AC1014";

export async function readDwgDrawing(bytes: Uint8Array): Promise<ImportedDrawing> {
  const version = dwgVersionOf(bytes);
  if (version === null) throw new DwgReadError("This is not a DWG file (no AutoCAD version at its start)");
  // Comparing text works because dwgVersionOf gives only AC and four digits: AC1012 sorts before
  // AC1014.
  if (version < RELEASE_14) {
    throw new DwgReadError(
      `This DWG is from AutoCAD R13 or older (${version}); open it in a CAD program and save it as DXF or a newer DWG`,
    );
  }
  const { text, unreadable } = await readDwgAsDxf(bytes);
  const drawing = readDxfDrawing(text);
  const lost = unreadable > 0 ? [`${countLabel(unreadable, "object")} of the DWG could not be read`] : [];
  // The version of the DWG replaces the one of the DXF in between.
  return { ...drawing, version, warnings: [...drawing.warnings, ...lost] };
}

async function readDwgAsDxf(bytes: Uint8Array): Promise<{ readonly text: string; readonly unreadable: number }> {
  const { DwgReader, DxfWriter, NotificationType } = await loadDxfDwgLibrary().catch((error: unknown) => {
    throw couldNotRead(errorText(error));
  });
  const pieces: string[] = [];
  let unreadable = 0;
  try {
    // Errors reported here don't stop the reading, so they are counted for the warning.
    const document = DwgReader.readFromStream(guardedCopy(bytes), (_, { notificationType }) => {
      if (notificationType === NotificationType.Error) unreadable++;
    });
    DxfWriter.writeToStream({ write: (text: string) => void pieces.push(text) }, document);
  } catch (error) {
    // What the engine says of a value that isn't there tells the user nothing.
    const reason = error instanceof TypeError || error instanceof RangeError ? DAMAGED : errorText(error);
    throw couldNotRead(reason);
  }
  return { text: pieces.join(""), unreadable };
}
