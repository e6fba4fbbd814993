/*
 * Checks how text becomes an outline path: its scale, alignment, kerning, merging of overlaps,
 * blanks and missing characters. Most tests lay out a real font loaded once beforehand and compare
 * boxes around the parsed outline; two swap in hand-made fonts to control the advances or leave
 * out the capital height.
 */
import * as fontkit from "fontkit";
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { beforeAll, expect, it } from "vitest";

import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { parseOutlinePath } from "#foundation/model/sketch/outline-path.ts";

import { layoutTextOutlines, type OutlineFont, type TextAlign } from "./text-layout.ts";

const { resolve } = createRequire(import.meta.url);
let inter: OutlineFont;
beforeAll(async () => {
  const opened = fontkit.create(await readFile(resolve("@fontsource/inter/files/inter-latin-400-normal.woff")));
  // Fontkit may also return a collection, which has no layout of its own; the check narrows the
  // type to a single font.
  if ("fonts" in opened) throw new Error("Not a single font");
  inter = opened;
});

/**
 * The box spans control points, so it can be larger than a curved letter but is exact for the
 * straight strokes of an H.
 */
const boxOf = (outline: string) => controlPointBox(parseOutlinePath(outline).flat());
const near = (values: readonly number[]) => values.map((value) => expect.closeTo(value, 3));

it("draws capitals as high as 1, upright on the baseline, each after the one before", () => {
  const one = layoutTextOutlines(inter, "H");
  const two = layoutTextOutlines(inter, "HH");
  const [left, bottom, right, top] = boxOf(one.outline);
  expect([bottom, top]).toEqual([0, 1]);
  expect(two.width).toBeCloseTo(2 * one.width);
  expect(boxOf(two.outline)).toEqual(near([left, 0, right + one.width, 1]));
  // One outer contour and the two holes of the B.
  expect(parseOutlinePath(layoutTextOutlines(inter, "B").outline)).toHaveLength(3);
});

it.each<[TextAlign, number]>([
  ["left", 0],
  ["center", -0.5],
  ["right", -1],
])("puts the anchor where the alignment says: %s", (align, shift) => {
  // The shift is a share of the text's width: centred text of width 2 moves left by 1.
  const { outline, width } = layoutTextOutlines(inter, "Wide", align);
  const [left, bottom, right, top] = boxOf(layoutTextOutlines(inter, "Wide").outline);
  expect(boxOf(outline)).toEqual(near([left + shift * width, bottom, right + shift * width, top]));
});

it("moves letters together that leave a gap", () => {
  const [pair = 0, first = 0, second = 0] = ["To", "T", "o"].map((text) => layoutTextOutlines(inter, text).width);
  expect(pair).toBeLessThan(first + second - 0.05);
});

it("makes one outline of letters that overlap", () => {
  // Keeps the real glyphs but advances each by just 500 font units, so that neighbouring letters
  // run into each other.
  const joined: OutlineFont = {
    unitsPerEm: inter.unitsPerEm,
    hasGlyphForCodePoint: () => true,
    layout(text) {
      const { glyphs, positions, advanceWidth } = inter.layout(text);
      return {
        glyphs,
        positions: positions.map(() => ({ xOffset: 0, yOffset: 0, xAdvance: 500 })),
        advanceWidth,
      };
    },
  };
  expect(parseOutlinePath(layoutTextOutlines(joined, "HHH").outline)).toHaveLength(1);
});

it("takes breaks and tabs for one blank, and accents as they come", () => {
  const plain = layoutTextOutlines(inter, "a b é");
  // The run of three break and tab characters becomes a single blank, and e with a combining
  // accent equals the composed é.
  expect(layoutTextOutlines(inter, "a\r\n\tb\te\u0301")).toEqual(plain);
  expect(plain.missing).toEqual([]);
});

it("names each character that the font lacks once, and no blank", () => {
  // 𝛑 takes two UTF-16 units, yet has to be reported as one character; the wide blank is not
  // reported at all.
  expect(layoutTextOutlines(inter, "漢 a𝛑漢\u2003𝛑").missing).toEqual(["漢", "𝛑"]);
});

it("guesses the height of capitals from the em when the font doesn't tell it", () => {
  const silent: OutlineFont = {
    unitsPerEm: 1000,
    hasGlyphForCodePoint: () => true,
    layout: () => ({
      advanceWidth: 1400,
      glyphs: [{ path: { commands: [{ command: "bezierCurveTo", args: [0, 0, 70, 140, 700, 350] }] } }],
      positions: [{ xAdvance: 1400, xOffset: 0, yOffset: 70 }],
    }),
  };
  // Capitals count as 0.7 of the em, here 700 units: the width is 1400 / 700 = 2, and the last y,
  // raised by its offset, is (350 + 70) / 700 = 0.6.
  expect(layoutTextOutlines(silent, "x")).toEqual({ outline: "C0 0.1 0.1 0.3 1 0.6", width: 2, missing: [] });
});
