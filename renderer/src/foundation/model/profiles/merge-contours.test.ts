/*
 * Gives mergeContours small outlines in path form and checks both outcomes: overlapping contours
 * become one piece with their ink counted once, and others come back as the very same array. Ink
 * is measured by drawing the result as a text entity and taking the areas that sketchProfiles
 * finds.
 */
import { expect, it } from "vitest";

import { writtenSketch } from "#test/support/sketch/written-sketch.ts";

import { outlineText, parseOutlinePath } from "../sketch/outline-path.ts";

import { mergeContours } from "./merge-contours.ts";
import { sketchProfiles } from "./sketch-profiles.ts";

const BAR = "M0 0L30 0L30 10L0 10Z";
const POST = "M10 -10L20 -10L20 20L10 20Z";
const RING = "M0 0L0 30L30 30L30 0ZM10 10L20 10L20 20L10 20Z";
const TAIL = "M12 -10L12 5L18 5L18 -10Z";
const DOT = "M40 0Q50 0 50 10Q50 20 40 20Z";

const inkOf = (outline: string): readonly number[] =>
  sketchProfiles(
    writtenSketch({
      points: { at: [0, 0] },
      curves: { t: { kind: "text", anchor: "at", text: "", font: "", outline, height: 1, angle: 0 } },
    }),
  ).map(({ area }) => Math.round(area * 100) / 100);

it.each([
  ["bars that cross", BAR + POST, [500]],
  ["a tail that reaches into a ring, beside a dot", RING + TAIL + DOT, [860, 166.67]],
  ["a tail that reaches into the hole of a ring", RING + TAIL.replaceAll(" 5", " 15"), [890]],
])("makes one piece of %s", (_what, outline, ink) => {
  // The two bars cover 300 each and share 100, hence 500. The ring's 800 gains the 60 of the tail
  // outside it, and 30 more in the hole when the tail is longer.
  expect(inkOf(outlineText(mergeContours(parseOutlinePath(outline))))).toEqual(ink);
});

it.each([
  ["a ring and what stands beside it", RING + DOT],
  ["bars that only touch", BAR + "M30 0L40 0L40 10L30 10Z"],
])("leaves %s as it is", (_what, outline) => {
  const contours = parseOutlinePath(outline);
  expect(mergeContours(contours)).toBe(contours);
});
