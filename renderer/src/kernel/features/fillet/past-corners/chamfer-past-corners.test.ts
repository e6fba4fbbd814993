/*
 * Bevels the whole top of blocks whose upright corners are rounded no wider than the chamfer, at
 * least in part, and checks the removed volume and the number of bevel faces. The expected volume
 * comes from the outline's area as a function of how far it has shrunk, summed over the chamfer's
 * height. A last case asks for a chamfer that has to fail.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { blendBlock } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";

/** 60 by 40 and 20 high, with corners of 3 or, on the right, of that radius. */
const block = (right: number) => () =>
  blended(
    "fillet",
    blended("fillet", make.box([60, 40, 20]), 3, [0, 0, 9], [0, 40, 9]),
    right,
    [60, 0, 9],
    [60, 40, 9],
  );

/** The outline shrinks by as much as the chamfer rises. */
function takenOff(areaAt: (inset: number) => number, distance: number): number {
  const steps = 1000;
  const insets = Array.from({ length: steps }, (_, step) => ((step + 0.5) * distance) / steps);
  return insets.reduce((sum, inset) => sum + ((areaAt(0) - areaAt(inset)) * distance) / steps, 0);
}

/**
 * What rounding by a radius of 1 takes from a square corner; it grows with the square of the
 * radius.
 */
const QUARTER = 1 - Math.PI / 4;

/**
 * Centroid and area don't fit the real top, so the key has to identify it.
 */
const face = { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 } as const;
const TOP = { kind: "faceEdges", face: { bodyId: "body:block", key: "top", signature: face } } as const;

it.each([
  ["as wide as its corners", 3, 3],
  ["wider than its corners", 5, 3],
  ["wider than two of its corners", 5, 8],
])("bevels a top by a chamfer that is %s", async (_, distance, right) => {
  const result = await blendBlock(block(right), [], { kind: "chamfer", distance, rules: [TOP] });
  // A corner's radius shrinks with the inset and stays 0 once the corner is sharp: at inset 4,
  // radius 3 has gone and 8 has become 4.
  const areaAt = (inset: number): number =>
    (60 - 2 * inset) * (40 - 2 * inset) - 2 * QUARTER * (Math.max(0, 3 - inset) ** 2 + Math.max(0, right - inset) ** 2);
  expect(result.removed).toBeCloseTo(takenOff(areaAt, distance), 2);
  // Four sides and four corners.
  expect(result.keys.filter((key) => key.startsWith("f:chamfer"))).toHaveLength(8);
});

/** Its notch of 30 by 20 has an inside corner of that radius, and its outer corners have a radius of 3. */
const angled = (inside: number) => () => {
  const corners = [
    [0, 0],
    [60, 0],
    [60, 20],
    [30, 40],
    [0, 40],
  ].map(([x = 0, y = 0]): Vec3 => [x, y, 9]);
  const sharp = make.cut(make.box([60, 40, 20]), make.box([40, 30, 30], [30, 20, -5]));
  return blended("fillet", blended("fillet", sharp, 3, ...corners), inside, [30, 20, 9]);
};

it.each([
  ["tight", 5, 2],
  ["wide", 4, 8],
])(
  "bevels an angled top with a %s inside corner by more than its outer corners are round",
  async (_, distance, inside) => {
    const result = await blendBlock(angled(inside), [], { kind: "chamfer", distance, rules: [TOP] });
    // The notch keeps its 600 at every inset, as its walls and the outer ones move by the same
    // amount. The inside radius grows, from 2 to 7 under a chamfer of 5, and adds area where the
    // five outer corners lack it.
    const areaAt = (inset: number): number =>
      (60 - 2 * inset) * (40 - 2 * inset) - 600 - QUARTER * (5 * Math.max(0, 3 - inset) ** 2 - (inside + inset) ** 2);
    expect(result.removed).toBeCloseTo(takenOff(areaAt, distance), 2);
    expect(result.keys.filter((key) => key.startsWith("f:chamfer"))).toHaveLength(12);
  },
);

it("refuses a chamfer that would leave nothing of the top", async () => {
  // The 40 wide top would shrink by 20 from both sides, to nothing.
  const blend = blendBlock(block(3), [], { kind: "chamfer", distance: 20, rules: [TOP] });
  await expect(blend).rejects.toThrow(/^Chamfer failed/u);
});
