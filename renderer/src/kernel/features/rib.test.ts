/*
 * Builds an L-shaped bracket, draws lines across its inner corner and fills the corner behind them
 * with ribs. Volumes, face keys and distances are checked against sums done by hand, along with a
 * fillet that follows a moved line and the refusals.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  GrowingModel,
  LEVEL,
  pointAbove,
  stepOf,
  TEST_PLANES,
  type TestPlane,
} from "#test/support/kernel/growing-model.ts";
import { extrudeStep, polygon, sketchStep } from "#test/support/kernel/solid-steps.ts";

type Line = readonly [Vec2, Vec2];

/** An L with legs of that length, 20 wide, whose inner corner is at (100, 50). */
function ribbed(
  lines: readonly Line[],
  fields: object = {},
  plane: TestPlane = LEVEL,
  { leg = 40, wall = 4 } = {},
): GrowingModel {
  const [left, bottom] = [100 - wall, 50 - wall];
  const outline = polygon(
    [left, bottom],
    [100 + leg, bottom],
    [100 + leg, 50],
    [100, 50],
    [100, 50 + leg],
    [left, 50 + leg],
  );
  // Each line gets its own end points, a0 and b0 for the first, and a curve rib0; the rib step
  // takes the curves by default.
  const written = {
    points: Object.fromEntries(
      lines.flatMap(([a, b], index) => [
        [`a${index}`, a],
        [`b${index}`, b],
      ]),
    ),
    curves: Object.fromEntries(
      lines.map((_, index) => [`rib${index}`, { kind: "line", a: `a${index}`, b: `b${index}` } as const]),
    ),
  };
  return new GrowingModel(
    sketchStep("outline", outline, plane.ref),
    extrudeStep("b", "outline", { symmetric: true }),
    sketchStep("lines", written, plane.ref),
    stepOf("rib", "r", {
      sketchId: "lines",
      entityIds: Object.keys(written.curves),
      thickness: 3,
      flip: false,
      ...fields,
    }),
  );
}

/**
 * Width 20, wall 4, and legs of 44 and 40, so that the corner counts once.
 */
const BRACKET = 20 * 4 * 84;
/**
 * With the walls it bounds a triangle of 20 by 30, an area of 300.
 */
const gusset: Line = [
  [120, 50],
  [100, 80],
];

describe.each(TEST_PLANES)("on $name", (plane) => {
  it.each<[string, Line]>([
    ["from wall to wall", gusset],
    [
      "that is short and drawn the other way",
      [
        [104, 74],
        [116, 56],
      ],
    ],
  ])("fills the corner behind a line %s", (_, line) => {
    const model = ribbed([line], {}, plane);
    // The short line lies on the gusset's own straight line, so once extended to the walls it
    // encloses the same 300, here 3 thick.
    expect(model.volume("b")).toBeCloseTo(BRACKET + 3 * 300, 4);
    expect(model.keys("b", "r:")).toEqual(["edge:0", "flank:0#1", "flank:0#2"]);
    // The rib is centred on the sketch plane and reaches 1.5 to each side, which leaves 1 to a
    // point at −2.5.
    expect(model.distance("b", pointAbove(plane, 105, 60, -2.5))).toBeCloseTo(1, 6);
  });
});

// Both triangles have an area of 300 and share 240, so together they cover 360.
it("joins the webs of several lines", () => {
  expect(
    ribbed([
      gusset,
      [
        [130, 50],
        [100, 70],
      ],
    ]).volume("b"),
  ).toBeCloseTo(BRACKET + 3 * 360, 4);
});

it("finds a wall that is thin for the size of the body", () => {
  // The L is 20 · 0.5 · (300.5 + 300), and the rib adds 3 · 300.
  expect(ribbed([gusset], {}, LEVEL, { leg: 300, wall: 0.5 }).volume("b")).toBeCloseTo(10 * 600.5 + 900, 3);
});

it("keeps a fillet on the rib's back when its line moves", () => {
  // The point is the middle of the line, on the rib's upper border; after the move that middle is
  // at (115, 55).
  const fillet = ribbed([gusset]).filletAt("b", [110, 65, 1.5], 0.5);
  const changed = ribbed([
    [
      [130, 50],
      [100, 60],
    ],
  ]).add(fillet);
  expect(changed.offCentre("b", "round:", [115, 55, 1.5])).toBeLessThan(1);
  expect(changed.warnings).toEqual([]);
});

// In the third case a0 is the id of a point, not of a line.
it.each<[Line, object, string]>([
  [
    [
      [0, 0],
      [0, 10],
    ],
    {},
    "The rib line does not face the body in the sketch plane; move the line next to the body",
  ],
  [
    [
      [90, 55],
      [90, 70],
    ],
    { flip: true },
    "The rib does not reach the body from this line; extend the line to the body or flip the side",
  ],
  [gusset, { entityIds: ["a0"] }, "A rib is drawn with straight sketch lines"],
  [gusset, { thickness: 0 }, "Rib thickness must be at least 0.1 mm"],
])("refuses the line %j with %j", (line, fields, message) => {
  expect(() => ribbed([line], fields)).toThrow(message);
});
