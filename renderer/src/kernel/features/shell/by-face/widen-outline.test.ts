/*
 * Moves the sides of flat outlines and compares the resulting corners, in order, as text.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { widenOutline } from "./widen-outline.ts";

const UP: Vec3 = [0, 0, 1];
const cornersOf = (places: readonly (readonly [number, number])[], shifts: readonly number[]) =>
  places.map(([x, y], index) => ({ at: [x, y, 0] as const, shift: shifts[index] ?? 0 }));
/**
 * Anticlockwise seen from UP, so the face is on the left and a positive shift widens it.
 */
const square = [
  [0, 0],
  [4, 0],
  [4, 4],
  [0, 4],
] as const;

// Each shift belongs to the side that begins at the corner of the same index. In the second case x
// = 4 moves to 5 and y = 4 to 6, so they meet at 5 6. The reversed square is a hole 4 wide: 2 from
// both sides leaves its sides no length, hence null.
it.each([
  ["one side", square, [1, 0, 0, 0], "0 -1, 4 -1, 4 4, 0 4"],
  ["neighbours up to their corner", square, [0, 1, 2, 0], "0 0, 5 0, 5 6, 0 6"],
  [
    "a part of a straight side",
    [
      [0, 0],
      [2, 0],
      [4, 0],
      [4, 4],
      [0, 4],
    ] as const,
    [1, 0, 0, 0, 0],
    "0 -1, 2 -1, 2 0, 4 0, 4 4, 0 4",
  ],
  ["a hole, which closes", square.toReversed(), [2, 2, 2, 2], null],
])("moves %s", (_case, places, shifts, expected) => {
  const points = widenOutline(cornersOf(places, shifts), UP);
  expect(points && points.map(([x, y]) => `${x + 0} ${y + 0}`).join(", ")).toBe(expected);
});
