import { expect, it } from "vitest";

import { blendBlock } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";

/** A plate with a groove under it and a pocket above, whose floor the groove opens: two edges of the floor are rounded. */
const pocketed = () => {
  const grooved = make.cut(make.box([30, 30, 8]), make.box([6, 30, 3], [12, 0, 0]));
  const open = make.cut(grooved, make.box([19, 20, 8], [5.5, 5, 1]));
  const rounded = blended("fillet", blended("fillet", open, 0.5, [5.5, 15, 1]), 0.5, [12, 15, 1]);
  return make.cut(rounded, make.box([1, 1, 1], [0, 0, 7]));
};

it("leaves no face without area where roundings of a pocket's corners and of its floor meet", async () => {
  const corners = ["front#2|right#1", "front#2|right#2"];
  const { body } = await blendBlock(pocketed, corners, { kind: "fillet", radius: 0.5 });
  expect(Math.min(...body.faces.map(({ area }) => area))).toBeGreaterThan(0.1);
  expect(body.faces.map(({ key }) => key)).toEqual(expect.arrayContaining(["f:round:0", "f:round:1"]));
});
