/*
 * Resizes a drop's round end by a written radius and expects its middle to keep its exact
 * coordinates.
 */
import { expect, test } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

const drop: WrittenSketch = {
  points: { a: [17, 25], b: [43, 25], m: [30, 20], tip: [30, 59] },
  curves: { bow: arc("m", "a", "b"), right: line("b", "tip"), left: line("tip", "a") },
};

// The bow is drawn with radius √(13² + 5²) ≈ 13.9, so 6 shrinks it and 24 widens it.
test.each([6, 24])("a drop stays about the middle of its round end when that gets a radius of %d", async (radius) => {
  const { m } = await resizedPlaces(drop, `radius bow = ${radius}`);
  expect(m).toEqual([30, 20]);
});
