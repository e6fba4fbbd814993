/*
 * Turns DXF text into an imported drawing. The text is split into code and value pairs, those into
 * records, and the records into sections. HEADER gives the unit and version, BLOCKS becomes a map
 * by name, and the ENTITIES records go with that map to placeEntities, which answers with the
 * placed geometry.
 */
import type { ImportedDrawing } from "../drawings/drawing-entity.ts";

import { DxfError, dxfPoint, dxfText, groupDxfRecords, readDxfPairs, type DxfRecord } from "./dxf-records.ts";
import { placeEntities, type DxfBlock } from "./place-entities.ts";

/**
 * Decodes as UTF-8: malformed bytes become replacement characters instead of throwing.
 */
export const readDxfBytes = (bytes: Uint8Array): ImportedDrawing => readDxfDrawing(new TextDecoder().decode(bytes));

/** What can't be laid into the XY plane exactly is left out, and counted. */
export function readDxfDrawing(text: string): ImportedDrawing {
  // Has to come before the pairs are read, or a binary file would be reported as a bad group code.
  if (text.startsWith("AutoCAD Binary DXF")) throw new DxfError("Binary DXF is not supported; save it as ASCII DXF");
  const pairs = readDxfPairs(text);
  const sections = enclosed(groupDxfRecords(pairs), "SECTION", "ENDSEC");
  if (pairs.length > 0 && sections.length === 0) throw new DxfError("This is not a DXF file (no SECTION found)");
  const named = (name: string) => sections.filter(({ head }) => head.pairs[0]?.[1].toUpperCase() === name);

  // Header variables start with code 9, not 0, so they all sit in the SECTION record's own pairs.
  const header = named("HEADER").flatMap(({ head }) => head.pairs);
  const variable = (name: string): string | null => {
    // The last mention of a variable wins, and its value is the pair right after the name.
    const at = header.findLastIndex(([code, value]) => code === 9 && value === name);
    return at === -1 ? null : (header[at + 1]?.[1] ?? null);
  };
  const blocks = named("BLOCKS")
    .flatMap(({ records }) => enclosed(records, "BLOCK", "ENDBLK"))
    .map(({ head, records }): [string, DxfBlock] => [dxfText(head, 2), { base: dxfPoint(head, 10), records }]);
  const insunits = variable("$INSUNITS");
  // The last ENTITIES section counts; without one the drawing is empty. A block defined twice
  // keeps its later definition, as the map overwrites.
  return {
    ...placeEntities(named("ENTITIES").at(-1)?.records ?? [], new Map(blocks)),
    insunits: insunits === null ? null : Number(insunits),
    version: variable("$ACADVER"),
  };
}

interface Enclosure {
  readonly head: DxfRecord;
  readonly records: DxfRecord[];
}

/** The stretches between two types of record; the last may be left open. */
function enclosed(records: readonly DxfRecord[], opening: string, closing: string): readonly Enclosure[] {
  const all: Enclosure[] = [];
  // Records met while nothing is open are dropped. An opening record before the closing one starts
  // a new stretch, so stretches don't nest.
  let open: Enclosure | null = null;
  for (const record of records) {
    if (record.type === opening) all.push((open = { head: record, records: [] }));
    else if (record.type === closing) open = null;
    else open?.records.push(record);
  }
  return all;
}
