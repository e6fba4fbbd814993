import { join } from "node:path";

import { DWG_JUDGE } from "./judges.mjs";
import { runJudge } from "./run-judge.ts";

export interface DxfVerdict {
  /** What its audit found, mended or not. */
  readonly flaws: readonly string[];
  readonly insunits: number | null;
  /** "LINE", or "LINE on CONSTRUCTION". */
  readonly entities: readonly string[];
  /** Of all lines and curves together, and the box around them. */
  readonly length: number;
  readonly box: readonly number[];
}

const EZDXF = `
import json, sys, ezdxf
from ezdxf import path
CURVES = ("LINE", "ARC", "CIRCLE", "ELLIPSE", "SPLINE", "LWPOLYLINE", "POLYLINE")
def runs(entities):
    for entity in entities:
        if entity.dxftype() == "INSERT": yield from runs(entity.virtual_entities())
        elif entity.dxftype() in CURVES: yield list(path.make_path(entity).flattening(1e-4))
def verdict(file):
    drawing = ezdxf.readfile(file)
    audit = drawing.audit()
    lines = list(runs(drawing.modelspace()))
    points = [point for line in lines for point in line]
    return {
        "flaws": [flaw.message for flaw in audit.errors + audit.fixes],
        "insunits": drawing.header.get("$INSUNITS") if drawing.dxfversion > "AC1009" else None,
        "entities": [e.dxftype() + ("" if e.dxf.layer == "0" else " on " + e.dxf.layer) for e in drawing.modelspace()],
        "length": sum(a.distance(b) for line in lines for a, b in zip(line, line[1:])),
        "box": [pick((point[axis] for point in points), default=0) for pick in (min, max) for axis in (0, 1)],
    }
print(json.dumps(verdict(sys.argv[1])))
`;

/** Needs "python3-ezdxf", which only Debian's own Python sees. */
export const judgeDxf = (file: string): DxfVerdict => JSON.parse(runJudge("/usr/bin/python3", "-B", "-c", EZDXF, file));

const LIBREDWG = `
import { readFileSync } from "node:fs";
const [, folder, file] = process.argv;
const { LibreDwg, Dwg_File_Type } = await import(folder + "/dist/libredwg-web.js");
const library = await LibreDwg.create(folder + "/wasm/");
const { header, entities, objects } = library.convert(library.dwg_read_data(readFileSync(file), Dwg_File_Type.DWG));
const verdict = { insunits: header.INSUNITS, entities, layouts: objects.LAYOUT.map((layout) => layout.layoutName) };
console.log(JSON.stringify(verdict, (_, value) => (typeof value === "bigint" ? Number(value) : value)));
`;

/** See `lacksDwgJudge`. It runs in a process of its own, and its verdict is the last thing that it prints. */
export function judgeDwg(file: string): unknown {
  const folder = join(DWG_JUDGE.folder, "node_modules", DWG_JUDGE.name);
  const printed = runJudge(process.execPath, "--input-type=module", "-e", LIBREDWG, folder, file);
  return JSON.parse(printed.trim().split("\n").at(-1) ?? "");
}
