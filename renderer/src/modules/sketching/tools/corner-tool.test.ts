/*
 * Checks the size that the pointer gives a corner: from (1, 1) to (4, 5) is 3 by 4, hence 5, and
 * an unknown id gives 0.
 */
import { expect, it } from "vitest";

import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";

import { pointDistance } from "./corner-tool.ts";

it("sizes a corner by the pointer, and one that is gone not at all", () => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  const corner = composer.addPoint([1, 1]);
  expect(pointDistance(composer.data, corner, [4, 5])).toBe(5);
  expect(pointDistance(composer.data, "gone", [4, 5])).toBe(0);
});
