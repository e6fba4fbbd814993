/*
 * Draws the strokes of a drawing onto a single PDF page at full size. Paths are turned into PDF
 * operators, with millimetres converted to points and arcs to cubic curves; this text becomes the
 * content of the page. Five objects that refer to each other by number are then written in order,
 * followed by the table of their byte offsets.
 */
import { directionAt } from "#foundation/basics/math/direction.ts";
import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { ArcCurve } from "#foundation/geometry/curves/curve.ts";

import { pointOnCircle } from "../drawings/arcs.ts";
import type { DrawingEntity } from "../drawings/drawing-entity.ts";
import { drawingPaths, pathBounds, PEN, type PathSegment } from "../drawings/strokes.ts";
import { PRODUCER } from "../producer.ts";
import { decimalText, TextWriter } from "../text-writer.ts";

/** In millimetres. */
const MARGIN = 10;

/**
 * An inch is 72 points or 25.4 mm, so the margin of 10 mm becomes about 28.35 points.
 */
const inPoints = (mm: number): string => decimalText((mm * 72) / 25.4);

/** One page, as large as the drawing at full size. */
export function writePdf(entities: readonly DrawingEntity[], title: string): Uint8Array<ArrayBuffer> {
  const paths = drawingPaths(entities);
  const [minX, minY, maxX, maxY] = pathBounds(paths);
  // Moves the lowest corner of the drawing to the margin. Nothing is flipped, since y points up on
  // a PDF page too.
  const place = ([x, y]: Vec2): string => `${inPoints(x - minX + MARGIN)} ${inPoints(y - minY + MARGIN)}`;
  const operators = (segment: PathSegment): readonly string[] => {
    if (segment.kind === "close") return ["h"];
    // The operator takes two handles and an end but no start: the curve goes on from where the
    // segment before it ended.
    if (segment.kind === "arc") return cubicsAlong(segment).map((points) => `${points.map(place).join(" ")} c`);
    return [`${place(segment.p)} ${segment.kind === "move" ? "m" : "l"}`];
  };
  const strokes = (construction: boolean): readonly string[] =>
    paths
      .filter((path) => path.construction === construction)
      .flatMap(({ segments }) => segments.flatMap(operators).concat("S"));
  // Construction lines come last, because their grey and their dashes stay in force for everything
  // drawn after them.
  const dashed = strokes(true);
  const content = [
    "1 J 1 j",
    `${inPoints(PEN.width)} w`,
    "0 G",
    ...strokes(false),
    ...(dashed.length > 0 ? ["0.5 G", `[${PEN.dashes.map(inPoints).join(" ")}] 0 d`, ...dashed] : []),
  ].join("\n");
  const size = `${inPoints(maxX - minX + 2 * MARGIN)} ${inPoints(maxY - minY + 2 * MARGIN)}`;
  // The order matters: "2 0 R" means the second object of this list, and so on.
  return pdfFile([
    "<< /Type /Catalog /Pages 2 0 R >>",
    "<< /Type /Pages /Kids [3 0 R] /Count 1 >>",
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${size}] /Contents 4 0 R /Resources << >> >>`,
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    `<< /Title ${pdfString(title)} /Producer ${pdfString(PRODUCER)} >>`,
  ]);
}

/** The format has no arcs: for each quarter turn at most, the two handles and the end of a cubic. */
function cubicsAlong({ c, r, a0, sweep }: ArcCurve): readonly (readonly Vec2[])[] {
  // The small amount taken off keeps rounding from adding a piece: a half turn that comes out
  // slightly above two quarters still gives 2. An empty sweep gives 1.
  const count = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
  const step = sweep / count;
  // Handles are 4/3 · tan(step / 4) radii long, about 0.552 for a quarter turn. A negative sweep
  // makes the sine negative, which turns the handles round as needed.
  const [cos, sin] = directionAt(step / 4);
  const handle = (angle: number, way: number): Vec2 =>
    add2(pointOnCircle(c, r, angle), scale2(directionAt(angle + Math.PI / 2), (way * r * 4 * sin) / (3 * cos)));
  return Array.from({ length: count }, (_, piece) => {
    const to = a0 + (piece + 1) * step;
    return [handle(to - step, 1), handle(to, -1), pointOnCircle(c, r, to)];
  });
}

/** Beyond ASCII, readers understand only UTF-16. */
function pdfString(text: string): string {
  // Brackets and backslashes have a meaning inside PDF strings, so they are left out.
  const plain = text.replaceAll(/[()\\]/gu, "");
  if (/^[ -~]*$/u.test(plain)) return `(${plain})`;
  // Splits into UTF-16 units, so a character beyond 16 bits becomes its two surrogates. "é" is
  // written as <FEFF00E9>.
  const units = plain.split("").map((unit) => unit.charCodeAt(0).toString(16).padStart(4, "0"));
  return `<FEFF${units.join("").toUpperCase()}>`;
}

/** The first object is the catalogue, the last the facts about the document. */
function pdfFile(objects: readonly string[]): Uint8Array<ArrayBuffer> {
  // The second line tells programs not to treat the file as a text.
  const out = new TextWriter().lines("%PDF-1.4", "%âãÏÓ");
  const entries = objects.map((object, index) => {
    // Has to be taken before the object is written, and in bytes, because the table tells readers
    // where to jump.
    const offset = out.bytes().length;
    out.lines(`${index + 1} 0 obj`, object, "endobj");
    return `${String(offset).padStart(10, "0")} 00000 n `;
  });
  const table = out.bytes().length;
  // One more than the objects, for the free entry with number 0 that begins the table.
  const size = objects.length + 1;
  out.lines("xref", `0 ${size}`, "0000000000 65535 f ", ...entries);
  out.lines("trailer", `<< /Size ${size} /Root 1 0 R /Info ${objects.length} 0 R >>`, "startxref", `${table}`, "%%EOF");
  return out.bytes();
}
