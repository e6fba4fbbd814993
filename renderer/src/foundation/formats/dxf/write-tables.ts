/*
 * Writes the tables, blocks and objects around the entities, and tells which handle owns the
 * entities. `table` numbers its records and notes each handle under the record's text; the blocks
 * then look up their owners there. The tables must therefore be built before the blocks.
 */
import type { Box2 } from "#foundation/basics/math/vec2.ts";

import { CONSTRUCTION_LAYER } from "../drawings/drawing-entity.ts";

import { flatPoint, group, point, real, section, type DxfDialect, type Groups } from "./dxf-groups.ts";

/**
 * The order counts: the first gives the handle for the entities, and index 1 is treated as paper
 * space.
 */
const SPACES = ["*Model_Space", "*Paper_Space"];
const [WHITE, GREY] = [7, 8];

/** The sections that programs expect in every drawing, however plain, and the handle that owns its entities. */
export function writeTables(
  dxf: DxfDialect,
  layers: readonly string[],
  [minX, minY, maxX, maxY]: Box2,
): { readonly tables: Groups; readonly blocks: Groups; readonly objects: Groups; readonly modelSpace: string } {
  // Keyed by the record's whole text, so a lookup has to build exactly the same text again, as
  // blockRecord does from the name. Equal texts in two tables would share one entry, the later.
  const handles = new Map<Groups, string>();
  const table = (type: string, subclass: string, records: readonly Groups[]): Groups => {
    // The table takes its handle before its records do, because each of them names it as owner.
    const owner = dxf.nextHandle();
    const entries = records.map((record) => {
      const handle = dxf.nextHandle();
      handles.set(record, handle);
      return dxf.head(type, handle, owner, "AcDbSymbolTableRecord", `AcDb${subclass}TableRecord`) + record;
    });
    const head = group(2, type) + dxf.modern(group(5, owner), group(330, 0), group(100, "AcDbSymbolTable"));
    return [group(0, "TABLE"), head, group(70, records.length), ...entries, group(0, "ENDTAB")].join("");
  };
  // The older dialect gets its standard names in capitals. Layers refer to the line type by name,
  // so both use the same `continuous`.
  const standardName = (name: string): string => (dxf.isModern ? name : name.toUpperCase());
  const continuous = standardName("Continuous");
  // Centers the view on the drawing and makes it a tenth taller than the extents: a height of 50
  // gives 55, and a flat or empty drawing gives 1.1.
  const view = [
    flatPoint(10, [0, 0]),
    flatPoint(11, [1, 1]),
    flatPoint(12, [(minX + maxX) / 2, (minY + maxY) / 2]),
    real(40, Math.max(1, maxY - minY) * 1.1),
    real(41, 1.5),
  ];
  const textStyle = [real(40, 0), real(41, 1), real(50, 0), group(71, 0), real(42, 2.5), group(3, "txt"), group(4, "")];
  const layer = (name: string): Groups =>
    entry(name, group(62, name === CONSTRUCTION_LAYER ? GREY : WHITE), group(6, continuous)) +
    dxf.modern(group(370, -3), group(390, 0));
  const inherited = dxf.isModern ? [lineType("ByBlock", ""), lineType("ByLayer", "")] : [];

  // Arguments are evaluated before `dxf.modern` decides, so the block records take handles and
  // enter the map in the older dialect too.
  const tables = section("TABLES", [
    table("VPORT", "Viewport", [entry("*ACTIVE", ...view)]),
    table("LTYPE", "Linetype", [...inherited, lineType(continuous, "Solid line")]),
    table("LAYER", "Layer", layers.map(layer)),
    table("STYLE", "TextStyle", [entry(standardName("Standard"), ...textStyle)]),
    table("VIEW", "View", []),
    table("UCS", "UCS", []),
    table("APPID", "RegApp", [entry("ACAD")]),
    table("DIMSTYLE", "DimStyle", dxf.isModern ? [entry("Standard")] : []),
    dxf.modern(table("BLOCK_RECORD", "Block", SPACES.map(blockRecord))),
  ]);
  // Rebuilds each record's text to find the handle it was given above.
  const owners = SPACES.map((name) => handles.get(blockRecord(name)) ?? "0");
  const blocks = SPACES.map((name, index) => dxf.modern(emptyBlock(dxf, name, owners[index] ?? "0", index === 1)));
  return { tables, blocks: section("BLOCKS", blocks), objects: dxf.modern(objects(dxf)), modelSpace: owners[0] ?? "0" };
}

const entry = (name: string, ...groups: readonly Groups[]): Groups => group(2, name) + group(70, 0) + groups.join("");

/**
 * No dash elements and a pattern length of 0 make an unbroken line.
 */
const lineType = (name: string, description: string): Groups =>
  entry(name, group(3, description), group(72, 65), group(73, 0), real(40, 0));

const blockRecord = (name: string): Groups => group(2, name) + group(340, 0);

/**
 * The block stays empty because the drawing's entities go into the ENTITIES section and point to
 * the model space by its handle.
 */
function emptyBlock(dxf: DxfDialect, name: string, owner: string, isPaper: boolean): Groups {
  // BLOCK and ENDBLK each get their own handle but share the owner and, for paper space, the mark
  // 67.
  const mark = (type: string, subclass: string): Groups =>
    dxf.head(type, dxf.nextHandle(), owner, "AcDbEntity") +
    (isPaper ? group(67, 1) : "") +
    group(8, "0") +
    group(100, subclass);
  const begin = mark("BLOCK", "AcDbBlockBegin") + entry(name, point(10, [0, 0]), group(3, name), group(1, ""));
  return begin + mark("ENDBLK", "AcDbBlockEnd");
}

function objects(dxf: DxfDialect): Groups {
  // Both handles are drawn first, as the root dictionary refers to the second before that one is
  // written.
  const [root, groups] = [dxf.nextHandle(), dxf.nextHandle()];
  const dictionary = (handle: string, owner: string): Groups =>
    dxf.head("DICTIONARY", handle, owner, "AcDbDictionary") + group(281, 1);
  // The name and handle in codes 3 and 350 belong to the record before them, so they must follow
  // the root directly.
  return section("OBJECTS", [
    dictionary(root, "0"),
    group(3, "ACAD_GROUP"),
    group(350, groups),
    dictionary(groups, root),
  ]);
}
