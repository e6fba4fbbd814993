/*
 * Writes entities given in millimetres as DXF, DWG, SVG or PDF. A DWG is converted from a DXF made
 * here, so both get coordinates scaled to the unit, while the writers of SVG and PDF receive the
 * millimetres as they are.
 */
import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";

import { convertDxfToDwg } from "../dwg/write-dwg.ts";
import { writeDxf } from "../dxf/write-dxf.ts";
import { writePdf } from "../pdf/write-pdf.ts";
import { writeSvg } from "../svg/write-svg.ts";

import type { DrawingEntity } from "./drawing-entity.ts";
import type { DrawingFormat, DwgVersion, DxfVersion } from "./drawing-formats.ts";
import { insunitsCodes } from "./drawing-units.ts";
import { scaleDrawingEntities } from "./scale-entities.ts";

export interface DrawingFileOptions {
  readonly format: DrawingFormat;
  /** A PDF has none. */
  readonly unit?: DisplayUnit;
  readonly version?: DxfVersion;
  readonly dwgVersion?: DwgVersion;
  readonly title?: string;
}

const encode = (text: string) => new TextEncoder().encode(text);

/** The file of entities that are given in millimetres. */
export async function writeDrawingFile(
  entities: readonly DrawingEntity[],
  { format, unit = "mm", version = "R2000", dwgVersion = "AC1032", title = "Drawing" }: DrawingFileOptions,
): Promise<Uint8Array<ArrayBuffer>> {
  // Divides by the millimetres in a unit, so 50.8 mm become 2 in, and states the same unit in the
  // file.
  const dxf = (dialect: DxfVersion) =>
    encode(writeDxf(scaleDrawingEntities(entities, 1 / UNIT_FACTORS[unit]), dialect, insunitsCodes[unit]));
  switch (format) {
    case "dxf":
      return dxf(version);
    case "dwg":
      // The dialect is fixed, so the version option has no effect on a DWG.
      return convertDxfToDwg(dxf("R2000"), dwgVersion);
    case "svg":
      return encode(writeSvg(entities, unit, title));
    case "pdf":
      return writePdf(entities, title);
  }
}
