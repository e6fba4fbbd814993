import type { DwgVersion } from "../drawings/drawing-formats.ts";

import { loadDxfDwgLibrary } from "./dwg-library.ts";

/** Only for DXF that this program wrote: the library fails on much of what others write. */
export async function convertDxfToDwg(dxf: Uint8Array, version: DwgVersion): Promise<Uint8Array<ArrayBuffer>> {
  const { ACadVersion, DwgWriter, DxfReader, Layout } = await loadDxfDwgLibrary();
  const document = DxfReader.readFromStream(dxf);
  if (!document.header) throw new Error("The drawing has no header to write");
  document.updateCollections(true, true);
  // AutoCAD expects both in every drawing.
  for (const [name, block] of Object.entries({ Model: document.modelSpace, Layout1: document.paperSpace })) {
    const layout = new Layout(name);
    if (block) layout.associatedBlock = block;
    document.layouts?.add(layout);
  }
  document.header.version = ACadVersion[version];
  return new Uint8Array(DwgWriter.writeToBuffer(document));
}
