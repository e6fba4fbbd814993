/*
 * Checks how loose sides are chained into one closed loop of corners, and which sets of sides give
 * no loop.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { profileCorners } from "./profile-corners.ts";

const A: Vec3 = [0, 0, 0];
const B: Vec3 = [4, 0, 0];
const C: Vec3 = [4, 3, 0];
const D: Vec3 = [0, 3, 0];

it("walks round a polygon whose sides come in any order and direction", () => {
  // From B only side 3 goes on, then side 1 from C and side 2 from D, hence 0, 3, 1, 2.
  expect(
    profileCorners([
      [A, B],
      [D, C],
      [D, A],
      [C, B],
    ]),
  ).toEqual({ corners: [A, B, C, D], sideOf: [0, 3, 1, 2] });
});

it.each<[name: string, sides: Parameters<typeof profileCorners>[0]]>([
  [
    "an open chain",
    [
      [A, B],
      [B, C],
      [C, D],
    ],
  ],
  [
    "two sides",
    [
      [A, B],
      [B, A],
    ],
  ],
  [
    "a side apart",
    [
      [A, B],
      [B, C],
      [C, A],
      [D, D],
    ],
  ],
])("finds no polygon in %s", (_name, sides) => {
  // The chain ends at D rather than A, two sides are below the minimum of three, and nothing
  // reaches the side at D.
  expect(profileCorners(sides)).toBeUndefined();
});
