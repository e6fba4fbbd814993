/*
 * Checks how a model's size sets the range of radii, and which colour a curvature gets within it.
 */
import { expect, it } from "vitest";

import { near } from "#test/support/values/near.ts";

import { CURVATURE_COLOURS, curvatureColour, curvatureRange } from "./curvature-colours.ts";

const { flat, convex, concave } = CURVATURE_COLOURS;

// The size is held between 20 and 1000, and the smallest radius is a 400th of that but at least
// 0.2: 5 becomes 20, whose 400th, 0.05, is raised to 0.2.
it.each([
  [5, 0.2, 20],
  [100, 0.25, 100],
  [5000, 2.5, 1000],
])("tells apart radii that suit a model of %s mm", (size, min, max) => {
  expect(curvatureRange(size)).toEqual({ min, max });
});

it.each([
  [0, flat],
  [0.001, flat],
  [1 / 20, convex.middle],
  [5, convex.strong],
  [-1 / 20, concave.middle],
  [-1, concave.strong],
])("shows a curvature of %s in its colour", (curvature, colour) => {
  // A size of 400 gives radii from 1 to 400. By ratio 20 is their middle, so 1 / 20 has level 0.5
  // and shows the middle colour exactly.
  const shown = curvatureColour(curvature, curvatureRange(400));
  expect(shown).toEqual(near(colour, 2));
});
