/*
 * Checks that unchanged curves keep their identity from one sketch to the next, and that one
 * entity list has one index.
 */
import { expect, it } from "vitest";

import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "./composer.ts";
import { sketchIndex } from "./sketch-index.ts";

it("builds only the curves anew whose points have moved", () => {
  const { sketch } = addRectangle(EMPTY_SKETCH, [0, 0], [2, 1]);
  const before = sketchIndex(sketch).curves();
  const composer = new SketchComposer(sketch);
  // Replaces the corner shared by the first and last sides, so just these two are built anew.
  composer.entities.set({ id: "p1", kind: "point", x: -1, y: 0 });
  const after = sketchIndex(composer.data).curves();
  expect(after.map((curve, i) => curve === before[i])).toEqual([false, true, true, false]);
  expect(after[0]?.curve).toEqual({ kind: "line", a: [-1, 0], b: [2, 0] });
  // Works because composer.data hands out the same entity list while nothing changes.
  expect(sketchIndex(composer.data)).toBe(sketchIndex(composer.data));
});
