/*
 * Resizes half sections that are drawn beside an upright axis, and checks where their corners end
 * up. Each test joins an outline with its constraints, asks for one distance, and compares
 * coordinates of the solved places with those expected.
 */
import { expect, test } from "vitest";

import { offsetOutline, outline, together } from "#test/support/sketch/outline.ts";
import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Being vertical with the origin puts the low end, and so the axis, at x = 0. Distances from the
 * axis are thus plain x coordinates below.
 */
const axis: WrittenSketch = {
  points: { low: [0, -10], high: [0, 110] },
  curves: { axis: { ...line("low", "high"), construction: true } },
  constraints: ["vertical low origin", "vertical axis"],
};

/** From the bore outwards. */
const bush = outline({ a: [5, 0], b: [15, 0], c: [15, 4], d: [9, 4], e: [9, 30], f: [5, 30] });
const spacer = outline({ a: [8, 0], b: [20, 0], c: [20, 5], d: [8, 5] });

// The expected numbers are the x of each corner in the order of the outline. For the flange, b and
// c go from 15 to 22, while the bore stays at 5 and the sleeve at 9. Even the smaller radius of 11
// stays outside that sleeve.
test.each([
  ["flange", bush, 22, [5, 22, 22, 9, 9, 5]],
  ["smaller flange", bush, 11, [5, 11, 11, 9, 9, 5]],
  ["spacer", spacer, 30, [8, 30, 30, 8]],
  ["smaller spacer", spacer, 11, [8, 11, 11, 8]],
])("a half section beside its axis keeps its bore: %s", async (_, section, radius, expected) => {
  const places = await resizedPlaces(together(section, axis), `distance axis bc = ${radius}`);
  expect(Object.keys(section.points).map((name) => places[name]?.[0])).toEqual(expected);
});

/** From the axis along the bottom, with a collar of 6 around the top. */
const stopper = outline({ a: [0, 0], b: [12, 0], c: [12, 20], d: [18, 20], e: [18, 26], f: [0, 26] });
/**
 * Pins the corner at the origin, so that a wider bottom has to grow to the right.
 */
const held = { constraints: ["coincident a origin"] };

test.each([
  ["closed along the upright axis", together(stopper, held)],
  ["on a dashed line", together(stopper, held, axis)],
])("the collar of a stopper goes along with its side: %s", async (_, drawn) => {
  // The bottom grows from 12 to 16, so the collar moves by the same 4, from 18 to 22, and keeps
  // its width of 6 and its heights.
  const { c, d, e } = await resizedPlaces(drawn, "distance ab = 16");
  expect([c, d, e]).toEqual([
    [16, 20],
    [22, 20],
    [22, 26],
  ]);
});

test("a stopper that lies on its axis, with nothing to hold it there, doesn't cross it when it gets slimmer", async () => {
  const { a, c, d } = await resizedPlaces(together(stopper, axis), "distance axis bc = 8");
  expect([a, c, d].map((place) => place?.[0])).toEqual([0, 8, 18]);
});

/** Half of a bottle beside its axis, open at the neck. */
const bottle = together(
  offsetOutline({
    a: [0, 0],
    b: [32, 0],
    c: [32, 60],
    d: [12, 80],
    e: [12, 100],
    f: [7, 100],
    g: [7, 78],
    h: [27, 58],
    i: [27, 5],
    j: [0, 5],
  }),
  axis,
  {
    constraints: [
      ...["a", "j"].map((end) => `pointOnObject ${end} axis`),
      ...["bc", "de", "fg", "hi"].map((side) => `vertical ${side}`),
      ...["ab", "ef", "ij"].map((side) => `horizontal ${side}`),
    ],
  },
);

// Both radii, one above and one below the drawn 32, stay wider than the neck's 12. Just c follows
// the body; d and f keep their 12 and 7.
test.each([45, 24])("a bottle's neck stays about its axis when the body's radius is %s", async (radius) => {
  const { c, d, f } = await resizedPlaces(bottle, `distance axis bc = ${radius}`);
  expect([c, d, f].map((place) => place?.[0])).toEqual([radius, 12, 7]);
});
