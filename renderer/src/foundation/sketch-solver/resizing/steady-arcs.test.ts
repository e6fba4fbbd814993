/*
 * Draws a curved slot, gives its dimensions a new value and solves once, at a width below the
 * drawn 6 and at one above it. The slot may change about its middle arc, whose three points must
 * come out where they went in.
 */
import { expect, test } from "vitest";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import { EMPTY_SKETCH, entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addArcSlotShape } from "#foundation/sketch-edit/shapes/arc-slot.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";

test.each([4, 9])("a curved slot gets %s mm wide about its middle, which stays", async (width) => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  addArcSlotShape(composer, { pos: [10, 5] }, { pos: [30, 5] }, [10, 25], 3, true, { width: 6 });
  const before = composer.data;
  // The first three point entities make up the middle arc, so this relies on the order in which
  // the composer adds them.
  const [center = "", first = "", last = ""] = before.entities.flatMap(({ id, kind }) =>
    kind === "point" ? [id] : [],
  );
  const dimensions = before.dimensions.map((each) => Object.assign({}, each, { value: width }));
  const { sketch } = await sketchSolver.solve({ sketch: { ...before, dimensions } });
  const placesIn = (some: Sketch) =>
    [center, first, last].map((id) => pointOf(entityMap(some), id)?.map((value) => roundTo(value, 6)));
  expect(placesIn(sketch)).toEqual(placesIn(before));
});
