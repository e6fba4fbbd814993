/*
 * Gives the body of a half bottle another radius, measured from the helper line to the outer wall,
 * and checks that the neck keeps both of its own radii instead of moving along with the body.
 */
import { expect, test } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** Half of a bottle beside its axis, open at the neck. */
const bottle: WrittenSketch = {
  points: {
    low: [0, -10],
    high: [0, 110],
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
  },
  curves: {
    axis: { ...line("low", "high"), construction: true },
    ab: line("a", "b"),
    bc: line("b", "c"),
    cd: line("c", "d"),
    de: line("d", "e"),
    ef: line("e", "f"),
    fg: line("f", "g"),
    gh: line("g", "h"),
    hi: line("h", "i"),
    ij: line("i", "j"),
    ja: line("j", "a"),
  },
  constraints: [
    "vertical low origin",
    "pointOnObject a axis",
    "pointOnObject j axis",
    ...["axis", "bc", "de", "fg", "hi"].map((side) => `vertical ${side}`),
    ...["ab", "ef", "ij"].map((side) => `horizontal ${side}`),
  ],
};

// The body is drawn with a radius of 32, so one case widens it and the other narrows it.
test.each([45, 24])("a bottle's neck stays about its axis when the body's radius is %s", async (radius) => {
  const { c, d, f } = await resizedPlaces(bottle, `distance axis bc = ${radius}`);
  // The slanting shoulder `cd` takes up the difference: drawn 20 wide, it spans 33 at a radius of
  // 45 and 12 at 24.
  expect([c, d, f].map((place) => place?.[0])).toEqual([radius, 12, 7]);
});
