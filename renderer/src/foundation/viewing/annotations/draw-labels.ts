/*
 * Paints a ringed disc with a number over each anchor, straight into the bytes of the picture. The
 * numbers follow the order of the anchors, so whoever lists them beside the picture must keep that
 * order. The disc has the radius by which placeLabels spaces its labels.
 */
import { glyphCells, type Glyph } from "../raster/glyph.ts";

import type { AnnotationAnchor } from "./anchor.ts";
import { labelRadius } from "./place-labels.ts";

type Bytes = readonly [red: number, green: number, blue: number];

const DISC: Bytes = [24, 26, 30];
const RING: Bytes = [255, 214, 10];
const DIGIT: Bytes = [255, 255, 255];
const RING_WIDTH = 2;

/** Three cells wide and five high. */
const DIGIT_GLYPHS: readonly Glyph[] = [
  ["###", "#.#", "#.#", "#.#", "###"],
  [".#.", "##.", ".#.", ".#.", "###"],
  ["###", "..#", "###", "#..", "###"],
  ["###", "..#", ".##", "..#", "###"],
  ["#.#", "#.#", "###", "..#", "..#"],
  ["###", "#..", "###", "..#", "###"],
  ["###", "#..", "###", "#.#", "###"],
  ["###", "..#", ".#.", ".#.", ".#."],
  ["###", "#.#", "###", "#.#", "###"],
  ["###", "#.#", "###", "..#", "###"],
];

/** Numbers the anchors from 1, in a finished picture. */
export function drawLabels(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  anchors: readonly Pick<AnnotationAnchor, "at">[],
): void {
  const radius = labelRadius(width, height);
  // A radius of 10 gives cells of 2 pixels, and so digits 6 wide and 10 high.
  const cell = Math.max(2, Math.round(radius / 5));
  const paint = (x: number, y: number, colour: Bytes): void => {
    // A disc may reach over the border: a column of -1 would land at the end of the row above, and
    // an index outside the array would throw.
    if (x < 0 || y < 0 || x >= width || y >= height) return;
    rgba.set([...colour, 255], 4 * (y * width + x));
  };
  for (const [index, { at }] of anchors.entries()) {
    const [x, y] = at.map(Math.round);
    const reach = radius + RING_WIDTH;
    for (let down = -reach; down <= reach; down += 1) {
      for (let across = -reach; across <= reach; across += 1) {
        const distance = Math.hypot(across, down);
        if (distance <= reach) paint((x ?? 0) + across, (y ?? 0) + down, distance <= radius ? DISC : RING);
      }
    }
    const digits = [...String(index + 1)].map(Number);
    // Each digit takes four cells with its gap, but the last has no gap: two digits are 7 cells
    // wide, so with cells of 2 pixels they start 7 pixels left of the middle.
    const left = Math.round(at[0] - (cell * (4 * digits.length - 1)) / 2);
    const top = Math.round(at[1] - 2.5 * cell);
    for (const [place, digit] of digits.entries()) {
      for (const [cellX, cellY] of glyphCells(DIGIT_GLYPHS[digit] ?? [], left + 4 * place * cell, top, cell)) {
        for (let pixel = 0; pixel < cell * cell; pixel += 1) {
          paint(cellX + (pixel % cell), cellY + Math.floor(pixel / cell), DIGIT);
        }
      }
    }
  }
}
