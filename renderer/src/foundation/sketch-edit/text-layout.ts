import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { mergeContours } from "#foundation/model/profiles/merge-contours.ts";
import {
  outlinePathText,
  outlineText,
  parseOutlinePath,
  placeOutline,
  type OutlineCommand,
} from "#foundation/model/sketch/outline-path.ts";
import type { TextEntity } from "#foundation/model/sketch/sketch.ts";

export type TextAlign = "left" | NonNullable<TextEntity["align"]>;

/** How a text entity stores its alignment: only if it differs from the usual one. */
export const textAlignField = (align: TextAlign): Pick<TextEntity, "align"> => (align === "left" ? {} : { align });

export interface TextLayout {
  /** Path text in units of the cap height; the anchor is at 0, on the baseline. */
  readonly outline: string;
  /** From the start of the first character to the end of the last, in the same units. */
  readonly width: number;
  /** Characters that the font lacks, each once. */
  readonly missing: readonly string[];
}

/** What the layout asks of a font; lengths in font units, y upwards. */
export interface OutlineFont {
  readonly unitsPerEm: number;
  readonly "OS/2"?: { readonly capHeight?: number };
  hasGlyphForCodePoint(codePoint: number): boolean;
  /** Kerned, and in the order in which the glyphs stand. */
  layout(text: string): {
    readonly advanceWidth: number;
    readonly glyphs: readonly { readonly path: { readonly commands: readonly PathCommand[] } }[];
    readonly positions: readonly { readonly xAdvance: number; readonly xOffset: number; readonly yOffset: number }[];
  };
}

interface PathCommand {
  readonly command: "moveTo" | "lineTo" | "quadraticCurveTo" | "bezierCurveTo" | "closePath";
  readonly args: readonly number[];
}

/** Of the em, for fonts that don't tell their cap height. */
const USUAL_CAP_HEIGHT = 0.7;

/** Lays out one line of text; breaks and tabs count as blanks. */
export function layoutTextOutlines(font: OutlineFont, text: string, align: TextAlign = "left"): TextLayout {
  // Composed letters have glyphs in more fonts than letters with separate accents.
  const line = text.replaceAll(/[\r\n\t]+/g, " ").normalize("NFC");
  const capHeight = font["OS/2"]?.capHeight || USUAL_CAP_HEIGHT * font.unitsPerEm;
  const { glyphs, positions, advanceWidth } = font.layout(line);
  const shift = { left: 0, center: -advanceWidth / 2, right: -advanceWidth }[align];

  const outline: OutlineCommand[] = [];
  let pen = shift;
  glyphs.forEach(({ path }, i) => {
    const { xAdvance = 0, xOffset = 0, yOffset = 0 } = positions[i] ?? {};
    const origin: Vec2 = [pen + xOffset, yOffset];
    for (const command of path.commands) outline.push(outlineCommand(command, origin, 1 / capHeight));
    pen += xAdvance;
  });
  const missing = [...new Set(line)].filter(
    (character) => character.trim() !== "" && !font.hasGlyphForCodePoint(character.codePointAt(0) ?? 0),
  );
  return { outline: withoutOverlaps(outlinePathText(outline)), width: advanceWidth / capHeight, missing };
}

/** How high capitals are while contours merge: overlaps are small beside a long line, and must not count as nothing. */
const MERGING_HEIGHT = 1000;

function withoutOverlaps(outline: string): string {
  const contours = placeOutline(parseOutlinePath(outline), [0, 0], MERGING_HEIGHT, 0);
  const merged = mergeContours(contours);
  return merged === contours ? outline : outlineText(placeOutline(merged, [0, 0], 1 / MERGING_HEIGHT, 0));
}

function outlineCommand({ command, args }: PathCommand, [left, base]: Vec2, scale: number): OutlineCommand {
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = args.map((value, i) => (value + (i % 2 ? base : left)) * scale);
  switch (command) {
    case "moveTo":
      return { type: "M", x: a, y: b };
    case "lineTo":
      return { type: "L", x: a, y: b };
    case "quadraticCurveTo":
      return { type: "Q", x1: a, y1: b, x: c, y: d };
    case "bezierCurveTo":
      return { type: "C", x1: a, y1: b, x2: c, y2: d, x: e, y: f };
    case "closePath":
      return { type: "Z" };
  }
}
