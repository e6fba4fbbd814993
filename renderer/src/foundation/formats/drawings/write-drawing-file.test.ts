/*
 * Writes one small drawing as DXF, DWG, SVG and PDF and checks the results in two ways: outside
 * programs measure or draw the files, and this program's own readers read them back. The expected
 * values all follow from DRAWING, so a change to it also changes the length, the record types and
 * the inked places below. Tests that need an outside program are skipped where it is missing; the
 * tests of handles and of reading back need none.
 */
import { existsSync, readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { judgeDwg, judgeDxf } from "#test/support/judges/drawing-judges.ts";
import { lacksDwgJudge, lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";
import { near } from "#test/support/values/near.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { readDwgDrawing } from "../dwg/read-dwg.ts";
import { readDxfBytes } from "../dxf/read-dxf.ts";
import { decodePng } from "../heightmap/read-png.ts";

import type { DrawingEntity } from "./drawing-entity.ts";
import { dwgVersions } from "./drawing-formats.ts";
import { scaleDrawingEntities } from "./scale-entities.ts";
import { writeDrawingFile, type DrawingFileOptions } from "./write-drawing-file.ts";

const { PI, SQRT1_2 } = Math;

/** One of each kind, within 100 × 50 mm. */
// oxfmt-ignore
const DRAWING: readonly DrawingEntity[] = [
  { kind: "line", a: [0, 0], b: [100, 0] },
  { kind: "line", a: [0, 50], b: [60, 50], layer: "CONSTRUCTION" },
  { kind: "circle", center: [15, 15], radius: 10 },
  // Three quarters, open to the lower left.
  { kind: "arc", center: [45, 15], radius: 10, start: 1.5 * PI, end: PI },
  // A square whose right side is a half circle outwards, and whose left side is one inwards.
  { kind: "polyline", points: [[65, 5], [85, 5], [85, 25], [65, 25]], bulges: [0, 1, 0, -1], closed: true },
  // The left half of a circle.
  { kind: "ellipse", center: [15, 38], major: [0, 10], ratio: 1, start: 0, end: PI },
  // The upper right quarter of a circle of 10 mm around 40, 30.
  { kind: "spline", degree: 2, controlPoints: [[50, 30], [50, 40], [40, 40]], knots: [0, 0, 0, 1, 1, 1], weights: [1, SQRT1_2, 1], fitPoints: [], closed: false },
  { kind: "point", p: [80, 40] },
];
/**
 * In the order of DRAWING: two lines, a circle, three quarters of one, two straight sides with two
 * half circles, half a circle and a quarter. Together 200 + 70π, about 419.9 mm.
 */
const LENGTH = 100 + 60 + 20 * PI + 15 * PI + (40 + 20 * PI) + 10 * PI + 5 * PI;
const TYPES = ["LINE", "LINE on CONSTRUCTION", "CIRCLE", "ARC", "LWPOLYLINE", "ELLIPSE", "SPLINE", "POINT"];

/**
 * Puts the file where the judges can open it and gives back its path.
 */
const written = async (options: DrawingFileOptions): Promise<string> =>
  judgedFile(`drawing.${options.format}`, await writeDrawingFile(DRAWING, options));

// The factor is the millimetres in one unit. R12 states no unit here, and its polylines, ellipses
// and splines all arrive as POLYLINE.
it.skipIf(lacksJudge("python3-ezdxf", "librecad")).each([
  ["R2000", "mm", 1, 4, TYPES],
  ["R2000", "in", 25.4, 1, TYPES],
  ["R12", "cm", 10, null, TYPES.map((type) => type.replace(/LWPOLYLINE|ELLIPSE|SPLINE/u, "POLYLINE"))],
] as const)("writes DXF %s in %s that ezdxf and LibreCAD accept", async (version, unit, factor, insunits, entities) => {
  const file = await written({ format: "dxf", version, unit });
  const { length, box, ...verdict } = judgeDxf(file);
  expect(verdict).toEqual({ flaws: [], insunits, entities });
  // Three digits allow an error of 0.0005, about 0.2 mm over the whole length.
  expect((length * factor) / LENGTH).toBeCloseTo(1, 3);
  expect(box.map((value) => value * factor)).toEqual(near([0, 0, 100, 50]));
  runJudge("librecad", "dxf2pdf", "-a", file);
  // LibreCAD puts its PDF beside the DXF, so the PDF shows that it could open and draw the file.
  expect(existsSync(file.replace(/dxf$/u, "pdf"))).toBe(true);
});

it("gives each record of a DXF a handle of its own, below the seed", async () => {
  const text = new TextDecoder().decode(await writeDrawingFile(DRAWING.slice(0, 1), { format: "dxf" }));
  // The seed in the header comes first in the text, so the first match is taken apart from the
  // handles of the records.
  const [seed, ...handles] = [...text.matchAll(/^(?:  5|105)\r\n(\w+)/gmu)].map(([, hex = ""]) =>
    Number.parseInt(hex, 16),
  );
  // The 26 handles run from 0x21 to 0x3a without a gap or a double, and the seed 0x3b is the next
  // one free.
  expect([seed, handles.toSorted((a, b) => a - b)]).toEqual([0x3b, Array.from({ length: 26 }, (_, n) => 0x21 + n)]);
});

/**
 * The readers name layer 0 where the drawing names none. The entity is assigned last, so
 * CONSTRUCTION wins over that default.
 */
const inInches = rounded(
  scaleDrawingEntities(DRAWING, 1 / 25.4).map((entity) => Object.assign({ layer: "0" }, entity)),
);

it.each(["dxf", ...dwgVersions.map(({ id }) => id)] as const)("reads back what it wrote as %s", async (version) => {
  const { entities, ...rest } =
    version === "dxf"
      ? readDxfBytes(await writeDrawingFile(DRAWING, { format: "dxf", unit: "in" }))
      : await readDwgDrawing(await writeDrawingFile(DRAWING, { format: "dwg", unit: "in", dwgVersion: version }));
  expect(rounded(entities)).toEqual(inInches);
  // Nothing may be skipped or warned about. The DXF is R2000 by default, which calls itself
  // AC1015.
  expect(rest).toEqual({
    insunits: 1,
    version: version === "dxf" ? "AC1015" : version,
    skipped: new Map(),
    warnings: [],
  });
});

it.skipIf(lacksDwgJudge()).each(dwgVersions)("writes DWG for $label that LibreDWG reads", async ({ id }) => {
  // In centimetres the numbers are a tenth of those in DRAWING: the line ends at 10 and the circle
  // has radius 1. Fields not named here are ignored.
  expect(rounded(judgeDwg(await written({ format: "dwg", unit: "cm", dwgVersion: id })))).toMatchObject({
    insunits: 5,
    layouts: ["Model", "Layout1"],
    entities: [
      { type: "LINE", layer: "0", endPoint: { x: 10, y: 0 } },
      { type: "LINE", layer: "CONSTRUCTION" },
      { type: "CIRCLE", center: { x: 1.5, y: 1.5 }, radius: 1 },
      { type: "ARC", startAngle: rounded(1.5 * PI), endAngle: rounded(PI) },
      { type: "LWPOLYLINE", vertices: [0, 1, 0, -1].map((bulge) => ({ bulge })) },
      { type: "ELLIPSE", majorAxisEndPoint: { x: 0, y: 1 }, endAngle: rounded(PI) },
      { type: "SPLINE", degree: 2, weights: rounded([1, SQRT1_2, 1]) },
      { type: "POINT", position: { x: 8, y: 4 } },
    ],
  });
});

/** Places where the pen must have been, and places where it would be had an arc gone the other way round. */
// oxfmt-ignore
const INKED = [[50, 0], [15, 25], [15, 5], [52.07, 22.07], [37.93, 22.07], [95, 15], [75, 15], [5, 38], [47.07, 37.07], [80, 40], [1, 50]] as const;
// oxfmt-ignore
const BLANK = [[37.93, 7.93], [57.93, 22.07], [25, 38], [42.93, 32.93]] as const;
/**
 * Lies on the dashed construction line, whose first dash covers the inked place at 1, 50.
 */
const GAP_BETWEEN_DASHES = [2.5, 50] as const;

/** The picture has ten pixels for each millimetre. */
async function expectDrawn(png: string, margin: number, showsDashes = true): Promise<void> {
  const { width, height, values } = await decodePng(readFileSync(png));
  expect([width, height].map((pixels) => Math.round(pixels / 10))).toEqual([100 + 2 * margin, 50 + 2 * margin]);
  // Rows count down from the top while y counts up. With a margin of 3, the place 50, 0 is row 530
  // and column 530. Outside the picture counts as blank.
  const isInked = ([x, y]: readonly [number, number]): boolean =>
    (values[Math.floor((50 + margin - y) * 10) * width + Math.floor((x + margin) * 10)] ?? 1) < 0.8;
  const blank = showsDashes ? [...BLANK, GAP_BETWEEN_DASHES] : BLANK;
  // Compares lists of places rather than flags, so a failure shows which place is wrong.
  expect([INKED.filter(isInked), blank.filter(isInked)]).toEqual([INKED, []]);
}

it.skipIf(lacksJudge("librsvg2-bin")).each(["mm", "in", "m"] as const)(
  "writes SVG in %s that prints at full size",
  async (unit) => {
    // The title holds characters that are markup in XML and a control character that XML forbids;
    // the test expects all of them left out, which leaves two spaces.
    const file = await written({ format: "svg", unit, title: "Gehäuse <A & B>\u0001" });
    // 254 pixels per inch of 25.4 mm are the ten pixels per millimetre that expectDrawn counts on.
    runJudge("rsvg-convert", "-d", "254", "-p", "254", "-b", "white", "-o", `${file}.png`, file);
    // This judge fills in dashes of a few thousandths of the unit.
    await expectDrawn(`${file}.png`, 3, unit !== "m");
    expect(readFileSync(file, "utf8")).toContain("<title>Gehäuse A  B</title>");
  },
);

// The first title needs more than ASCII; the second has an open bracket and a backslash, which
// have a meaning of their own in PDF strings.
it.skipIf(lacksJudge("qpdf", "poppler-utils")).each([
  ["Gehäuse 🔩", "Gehäuse 🔩"],
  ["Plate (rev B\\", "Plate rev B"],
])("writes a PDF called %s that prints at full size", async (title, shown) => {
  const file = await written({ format: "pdf", unit: "in", title });
  expect(runJudge("qpdf", "--check", file)).toContain("No syntax or stream encoding errors");
  // 120 × 70 mm in points of 1/72 inch: the drawing with 10 mm on each side. The unit has no
  // influence on it.
  expect(runJudge("pdfinfo", file)).toMatch(
    new RegExp(`^Title: +${shown}\n[^]*Page size: +340.157 x 198.425 pts`, "u"),
  );
  runJudge("pdftoppm", "-r", "254", "-png", "-singlefile", file, file);
  await expectDrawn(`${file}.png`, 10);
});
