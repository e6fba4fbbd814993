/*
 * Pins down three steps that an outline goes through: commands become path text, path text becomes
 * closed loops, and loops are placed in the sketch. The reading cases share one expected triangle,
 * so they show which spellings of a path mean the same. Placement starts from that triangle as
 * well, which makes its corners easy to follow by hand.
 */
import { describe, expect, it } from "vitest";

import { outlinePathText, parseOutlinePath, placeOutline, type OutlineLoop } from "./outline-path.ts";

const UNIT_TRIANGLE: readonly OutlineLoop[] = [
  [
    [
      [0, 0],
      [1, 0],
    ],
    [
      [1, 0],
      [1, 1],
    ],
    [
      [1, 1],
      [0, 0],
    ],
  ],
];

describe("reading an outline", () => {
  it.each([
    ["a closed contour", "M0 0L1 0L1 1Z"],
    ["small letters as absolute coordinates", "m0 0 l1 0 l1 1 z"],
    ["a contour that is not closed", "M0 0L1 0L1 1"],
    ["numbers that repeat their command", "M0 0 1 0 1 1Z"],
    ["numbers in other forms", "M.0,0L10E-1 0.L1e0 01.0Z"],
    ["a step without length", "M0 0L1 0L1 0L1 1Z"],
    ["an unfinished last command", "M0 0L1 0L1 1C5 5 6"],
    ["numbers after the end of a contour", "M0 0L1 0L1 1Z7 8 9 10"],
    ["contours without area or with infinite points beside it", "M0 0L1 0ZM0 0L1e999 0L1 1ZM0 0L1 0L1 1Z"],
  ])("takes %s", (_, text) => {
    // "C5 5 6" gives three of the six numbers that C needs, so it adds no segment; 1e999 reads as
    // Infinity, and its loop is dropped for want of a finite area.
    expect(parseOutlinePath(text)).toEqual(UNIT_TRIANGLE);
  });

  it("keeps curved segments and begins again where a contour was closed", () => {
    // After Z the pen is back at (0, 0), so the L that follows starts a second loop there without
    // an M.
    expect(parseOutlinePath("M0 0Q1 0 1 1C1 2 0 2 0 1ZL-1 0L-1 -1")).toEqual([
      [
        [
          [0, 0],
          [1, 0],
          [1, 1],
        ],
        [
          [1, 1],
          [1, 2],
          [0, 2],
          [0, 1],
        ],
        [
          [0, 1],
          [0, 0],
        ],
      ],
      [
        [
          [0, 0],
          [-1, 0],
        ],
        [
          [-1, 0],
          [-1, -1],
        ],
        [
          [-1, -1],
          [0, 0],
        ],
      ],
    ]);
  });
});

it("writes rounded numbers in their shortest form, which reads back as the same loops", () => {
  const text = outlinePathText([
    { type: "M", x: -0.000_04, y: 0.000_05 },
    { type: "Q", x1: 2.5, y1: 0, x: 1 / 3, y: 1 },
    { type: "C", x1: 0, y1: 1, x2: -1, y2: 1, x: -1, y: 0 },
    { type: "L", x: -1, y: -1 },
    { type: "Z" },
  ]);
  // -0.00004 rounds to negative zero, which String writes as "0"; 0.00005 rounds up to 0.0001.
  expect(text).toBe("M0 0.0001Q2.5 0 0.3333 1C0 1 -1 1 -1 0L-1 -1Z");
  // The last 2 is the line that Z adds from (-1, -1) back to the start.
  expect(parseOutlinePath(text)[0]?.map((segment) => segment.length)).toEqual([3, 4, 2, 2]);
});

it("turns, scales and moves an outline to its anchor", () => {
  const [loop] = placeOutline(UNIT_TRIANGLE, [10, 20], 5, 90);
  // Only segment starts are compared, as each segment ends where the next begins. Rounding hides
  // what floating point leaves of the cosine of 90 degrees.
  const corners = loop?.map(([start]) => start?.map((coordinate) => Number(coordinate.toFixed(9))));
  // The corner (1, 1) is scaled to (5, 5), turned to (-5, 5) and moved to (5, 25).
  expect(corners).toEqual([
    [10, 20],
    [10, 25],
    [5, 25],
  ]);
});
