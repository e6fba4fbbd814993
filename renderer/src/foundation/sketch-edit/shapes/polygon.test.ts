/*
 * Checks both ways of sizing a square about (1, 2) with the pointer 10 above it.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";

import { polygonVertices } from "./polygon.ts";

it.each<[inscribed: boolean, vertices: readonly Vec2[]]>([
  [
    true,
    [
      [1, 12],
      [-9, 2],
      [1, -8],
      [11, 2],
    ],
  ],
  [
    false,
    [
      [11, 12],
      [-9, 12],
      [-9, -8],
      [11, -8],
    ],
  ],
])("has the pointer on a corner, or on the middle of its first side", (inscribed, vertices) => {
  // Corners come from rotations by sines and cosines, so they match to about nine decimals, not
  // exactly.
  const near = vertices.map((vertex) => vertex.map((value) => expect.closeTo(value, 9)));
  expect(polygonVertices([1, 2], [1, 12], 4, inscribed)).toEqual(near);
});
