/*
 * Checks where the label and lines of a dimension land, and that a placement taken from a pointer
 * position leads back to it. The geometry is composed once and read through `sketch`; the
 * dimensions are made on the spot and passed in beside it, without being part of it. A last
 * argument of 7 is the default offset, which counts where a dimension has no offset of its own.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { EMPTY_SKETCH, type SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";

import { dimensionLayout, dimensionPlacementAt } from "./dimension-layout.ts";

const composer = new SketchComposer(EMPTY_SKETCH);
const corner = composer.addPoint([0, 0]);
const right = composer.addPoint([10, 5]);
const top = composer.addPoint([0, 8]);
const slanted = composer.addLine(corner, right);
const upright = composer.addLine(corner, top);
const circle = composer.addCircle(right, 2);
const arc = composer.addArc(corner, composer.addPoint([3, 0]), composer.addPoint([0, 3]));
const sketch = composer.data;

/**
 * The layout doesn't read `value`, so 1 will do. Without a placement both `offset` and `along` are
 * absent and the defaults apply.
 */
const dimension = (
  kind: SketchDimension["kind"],
  refs: readonly string[],
  placement: Pick<SketchDimension, "offset" | "along"> = {},
): SketchDimension => ({ id: "m1", name: "d1", kind, refs, value: 1, ...placement });

describe("the drawing of a dimension", () => {
  it("ends both witness lines on the dimension line, also where the ends are not level", () => {
    // The span is levelled from [0, 0] to [10, 0] and moved up by 7. The second witness line still
    // starts at the real point [10, 5], so it is 2 long and the first one 7.
    expect(dimensionLayout(sketch, dimension("horizontalDistance", [corner, right]), 7)).toEqual({
      anchor: [5, 7],
      lines: [
        [
          [0, 7],
          [10, 7],
        ],
        [
          [0, 0],
          [0, 7],
        ],
        [
          [10, 5],
          [10, 7],
        ],
      ],
    });
  });

  it("draws the dimension line on to a label beyond its end", () => {
    // Upwards, the left normal is [-1, 0], so an offset of -2 lies at x = 2. The line is 8 long,
    // and 1.5 times that puts the label at y = 12.
    const layout = dimensionLayout(sketch, dimension("verticalDistance", [upright], { offset: -2, along: 1.5 }), 7);
    expect(layout?.anchor).toEqual([2, 12]);
    expect(layout?.lines[0]).toEqual([
      [2, 0],
      [2, 12],
    ]);
  });

  it("leads from the centre of a radius, and through that of a diameter", () => {
    // A quarter of the way round, the foot is [10, 7]; 3 further out gives y = 10.
    const radius = dimensionLayout(sketch, dimension("radius", [circle], { offset: 3, along: 0.25 }), 7);
    expect(radius?.anchor[1]).toBeCloseTo(10);
    expect(radius?.lines).toEqual([[[10, 5], radius?.anchor]]);
    // The foot is [12, 5] and its mirror image through the centre [8, 5]. With no offset the line
    // ends at the foot.
    const diameter = dimensionLayout(sketch, dimension("diameter", [circle], { offset: 0, along: 0 }), 7);
    expect(diameter?.lines).toEqual([
      [
        [8, 5],
        [12, 5],
      ],
    ]);
  });

  it.each([
    ["in the corner of lines that both lead away from it", corner, top, 1],
    ["beside the corner of lines that run on, where the angle between their directions lies", top, corner, -1],
  ])("labels an angle %s", (_, start, end, side) => {
    const drawn = new SketchComposer(sketch);
    const other = drawn.addLine(start, end);
    const [u = 0, v = 0] = dimensionLayout(drawn.data, dimension("angle", [slanted, other]), 7)?.anchor ?? [];
    // The slanted line is v = u / 2, so the sign tells on which side of it the label stands: 1 is
    // above, towards `top`. Reversing the upright line makes the summed directions point below.
    expect(Math.sign(v - u / 2)).toBe(side);
  });

  it("has nothing to draw for references that don't fit", () => {
    expect(dimensionLayout(sketch, dimension("radius", [slanted]), 7)).toBeUndefined();
    expect(dimensionLayout(sketch, dimension("angle", [slanted, corner]), 7)).toBeUndefined();
  });
});

// For round shapes the positions lie outside the radius, because the offset stops at zero and a
// pointer inside would leave the label on the curve.
it.each<[kind: SketchDimension["kind"], refs: readonly string[], positions: readonly Vec2[]]>([
  [
    "distance",
    [slanted],
    [
      [3, -4],
      [20, 9],
      [-5, 1],
    ],
  ],
  [
    "distance",
    [top, slanted],
    [
      [3, 3],
      [1, 9],
    ],
  ],
  [
    "horizontalDistance",
    [right, top],
    [
      [3, 30],
      [12, -2],
    ],
  ],
  [
    "radius",
    [circle],
    [
      [14, 8],
      [10, -3],
    ],
  ],
  [
    "diameter",
    [arc],
    [
      [4, 4],
      [1, 6],
    ],
  ],
  [
    "angle",
    [slanted, upright],
    [
      [2, 3],
      [-6, 1],
      [3, -1],
    ],
  ],
])("puts the label of a dragged %s of %j where the pointer is", (kind, refs, positions) => {
  for (const position of positions) {
    // For the horizontal distance at [3, 30], the span runs left from [10, 5], so the offset is
    // -25 and `along` 0.7; the layout turns these back into [3, 30].
    const placement = dimensionPlacementAt(sketch, dimension(kind, refs), position);
    const anchor = dimensionLayout(sketch, dimension(kind, refs, placement), 7)?.anchor;
    expect(anchor?.[0]).toBeCloseTo(position[0]);
    expect(anchor?.[1]).toBeCloseTo(position[1]);
  }
});
