/*
 * Sends lines through a box with a vertical bore and checks where they cross its faces, as
 * fractions of the line's length.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { near } from "#test/support/values/near.ts";

import { crossingSegments, lineFaceCrossings } from "./line-face-crossings.ts";

const oc = await loadKernelLibrary();
const make = solidMaker(oc);
const bored = make.cut(make.box([20, 30, 10]), make.cylinder(3, 20, [10, 15, -5]));

// The first line runs 40 from x = −10 and meets faces at x = 0, 7, 13 and 20, hence 10/40 = 0.25,
// 17/40 = 0.425 and so on. At the box's edge two faces are hit in one place, which counts once.
it.each<[string, start: Vec3, end: Vec3, crossings: readonly number[]]>([
  ["through the bore", [-10, 15, 5], [30, 15, 5], [0.25, 0.425, 0.575, 0.75]],
  ["that ends inside", [-10, 5, 5], [10, 5, 5], [0.5]],
  ["through an edge, where two faces meet", [-10, -10, 5], [10, 10, 5], [0.5]],
  ["that passes by", [-10, 40, 5], [30, 40, 5], []],
  ["without a length", [0, 15, 5], [0, 15, 5], []],
])("finds where a line %s crosses the faces", (_case, start, end, crossings) => {
  expect(lineFaceCrossings(oc, bored, start, end)).toEqual(near(crossings, 9));
});

// The crossings pair up as 0.25 to 0.425 and 0.575 to 0.75, leaving out the bore between them.
it("tells the parts of a line inside a body", () => {
  const segments = crossingSegments(oc, bored, [-10, 15, 5], [30, 15, 5]);
  expect(segments.flat()).toEqual(near([0.25, 0.425, 0.575, 0.75], 9));
  expect(segments).toHaveLength(2);
});
