/** Drawings that people made, read in place, and what becomes of them on a bad disk. */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { ImportedDrawing } from "#foundation/formats/drawings/drawing-entity.ts";
import { dwgVersions } from "#foundation/formats/drawings/drawing-formats.ts";
import { drawingToSketch } from "#foundation/formats/drawings/to-sketch.ts";
import { writeDrawingFile } from "#foundation/formats/drawings/write-drawing-file.ts";
import { readDwgDrawing } from "#foundation/formats/dwg/read-dwg.ts";
import { readDxfBytes } from "#foundation/formats/dxf/read-dxf.ts";
import { curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { validateSketch } from "#foundation/model/sketch/validate-sketch.ts";

import { judgeDxf } from "./support/judges/drawing-judges.ts";
import { lacksJudge } from "./support/judges/judges.mjs";

const LIBRARY = "/usr/share/librecad/library";
const lacksLibrary = lacksJudge("librecad-data");

const sketchOf = ({ entities }: ImportedDrawing) => drawingToSketch(entities, { scaleToMm: 1 }).sketch;

it.skipIf(lacksLibrary)("makes a valid sketch of every drawing in LibreCAD's library", () => {
  const files = readdirSync(LIBRARY, { recursive: true, encoding: "utf8" }).filter((file) => file.endsWith(".dxf"));
  // Without this, an empty or half-installed library would pass, as no drawing in it could fail.
  expect(files.length).toBeGreaterThan(1000);
  // validateSketch returns something only for a faulty sketch, so the list names the files that
  // fail.
  expect(files.filter((file) => validateSketch(sketchOf(readDxfBytes(readFileSync(join(LIBRARY, file))))))).toEqual([]);
});

/** With blocks, splines, ellipses and polylines. */
const SAMPLES = [
  "elektro/opto/ve16.dxf",
  "kinetics/kin39.dxf",
  "elektro/electro-vacuum/evd8.dxf",
  "elektro/electro-vacuum/evd34.dxf",
];

it.skipIf(lacksJudge("librecad-data", "python3-ezdxf")).each(SAMPLES)("finds as much line in %s as ezdxf", (name) => {
  const file = join(LIBRARY, name);
  const curves = sketchCurves(sketchOf(readDxfBytes(readFileSync(file))));
  // The lengths of all curves together may differ from those that ezdxf measures by about half a
  // percent.
  expect(curves.reduce((sum, { curve }) => sum + curveLength(curve), 0) / judgeDxf(file).length).toBeCloseTo(1, 2);
});

/** Every sixth is cut short; in the others some bytes are changed, digits into digits. */
function damagedCopies(file: Uint8Array, count: number): readonly Uint8Array[] {
  // Seeding with the length of the file gives the same damage on each run.
  const random = seededRandom(file.length);
  // The first six bytes stay as they are. In a DWG they hold the version, without which the reader
  // would refuse each copy at once and the damage further on would go untested.
  const anywhere = (): number => 6 + Math.floor(random() * (file.length - 6));
  return Array.from({ length: count }, (_, index) => {
    if (index % 6 === 0) return file.subarray(0, anywhere());
    const copy = new Uint8Array(file);
    for (let changes = 1 + (index % 10); changes > 0; changes--) {
      const at = anywhere();
      // Storing into a byte array drops the fraction, so a digit becomes one of the codes 48 to 57
      // and any other byte one from 0 to 255. Numbers remain numbers that way, and the damage gets
      // past the first parsing.
      copy[at] = /\d/u.test(String.fromCodePoint(copy[at] ?? 0)) ? 48 + 10 * random() : 256 * random();
    }
    return copy;
  });
}

async function expectAnswers(
  copies: readonly Uint8Array[],
  read: (bytes: Uint8Array) => Promise<ImportedDrawing>,
  refusal: RegExp,
) {
  // errorText handles only what the reader rejects. If making or checking the sketch throws, the
  // whole test fails, since a drawing that was read has to be usable.
  const answers = await Promise.all(
    copies.map((copy) => read(copy).then((drawing) => validateSketch(sketchOf(drawing)) ?? "read", errorText)),
  );
  // Both outcomes must occur. An unexpected message or a fault in a sketch stays in the set as it
  // is, so the failure shows it.
  expect(
    new Set(answers.map((answer) => (typeof answer === "string" && refusal.test(answer) ? "refused" : answer))),
  ).toEqual(new Set(["read", "refused"]));
}

it.skipIf(lacksLibrary).each(SAMPLES)("reads or refuses damaged copies of %s", async (name) => {
  const copies = damagedCopies(readFileSync(join(LIBRARY, name)), 40);
  // The DXF reader isn't asynchronous; the async function turns what it throws into a rejection,
  // as expectAnswers needs.
  await expectAnswers(
    copies,
    async (bytes) => readDxfBytes(bytes),
    /^(?:Line \d+: expected a group code|This is not a DXF)/u,
  );
});

it.skipIf(lacksLibrary).each(dwgVersions)("reads or refuses damaged DWG files of $label", async ({ id }) => {
  const { entities } = readDxfBytes(readFileSync(join(LIBRARY, SAMPLES[0] ?? "")));
  const file = await writeDrawingFile(entities, { format: "dwg", dwgVersion: id });
  // The pattern leaves out messages that begin with "Cannot read", as JavaScript's own errors do
  // when a property of undefined is used. A crash in the reader thus doesn't pass for a refusal.
  await expectAnswers(damagedCopies(file, 100), readDwgDrawing, /^The DWG could not be read \((?!Cannot read)/u);
});

// Five characters are too few for a version, while AC1012 is a whole one that is too old, so it
// gets a message of its own.
it.each([
  ["%PDF-1.4", "This is not a DWG file (no AutoCAD version at its start)"],
  ["AC101", "This is not a DWG file (no AutoCAD version at its start)"],
  ["AC1012", "This DWG is from AutoCAD R13 or older (AC1012); open it in a CAD program"],
])("refuses %s as a DWG", async (start, message) => {
  await expect(readDwgDrawing(new TextEncoder().encode(start))).rejects.toThrow(message);
});
