/*
 * Checks that a change in the middle of a symmetric outline is shared by both halves, though no
 * constraint asks for symmetry.
 */
import { expect, test } from "vitest";

import { resizedPlaces } from "#test/support/sketch/resized-places.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

// Both cradles are drawn 65 wide, from 10 to 75 and from 85 to 150, and the wall between them
// grows from 10 to 20.
test("a rest with two cradles stays symmetric when the wall between them gets thicker", async () => {
  const rest: WrittenSketch = {
    points: {
      a: [0, 0],
      b: [160, 0],
      c: [160, 30],
      d: [150, 30],
      e: [85, 30],
      f: [75, 30],
      g: [10, 30],
      h: [0, 30],
      m: [117.5, 47.685],
      n: [42.5, 47.685],
    },
    curves: {
      ...Object.fromEntries(["ab", "bc", "cd", "ef", "gh", "ha"].map((id) => [id, line(id.charAt(0), id.charAt(1))])),
      left: arc("n", "g", "f"),
      right: arc("m", "e", "d"),
    },
    constraints: [
      "coincident a origin",
      ...["ab", "cd", "ef", "gh"].map((side) => `horizontal ${side}`),
      ...["bc", "ha"].map((side) => `vertical ${side}`),
    ],
    dimensions: {
      width: "distance ab = 160",
      height: "distance ha = 45",
      end: "distance gh = 10",
      bow: "radius left = 37",
    },
  };
  // Only the left cradle has a radius dimension, so the right one must follow by itself. Widths
  // are compared with each other, not with a fixed number.
  const { d = [0, 0], e = [0, 0], f = [0, 0], g = [0, 0] } = await resizedPlaces(rest, "distance ef = 20");
  expect(d[0] - e[0]).toBeCloseTo(f[0] - g[0], 3);
});
