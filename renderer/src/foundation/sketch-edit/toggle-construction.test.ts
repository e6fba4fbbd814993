/*
 * Toggles sides of a rectangle, with a point among the ids, and compares which ids end up as
 * construction geometry.
 */
import { expect, it } from "vitest";

import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { toggleConstruction } from "./toggle-construction.ts";

const { sketch } = addRectangle(EMPTY_SKETCH, [0, 0], [2, 1]);
const construction = (of: typeof sketch) => of.entities.filter((entity) => entity.construction).map(({ id }) => id);

it("makes a mix of curves construction geometry, then all drawn again, and never points", () => {
  const one = toggleConstruction(sketch, ["l1"]);
  // l1 is construction already but l2 is not, so the mix counts as not yet done.
  const both = toggleConstruction(one, ["l1", "l2", "p1"]);
  expect(construction(both)).toEqual(["l1", "l2"]);
  expect(toggleConstruction(both, ["p1", "l2", "l1"])).toEqual(sketch);
});
