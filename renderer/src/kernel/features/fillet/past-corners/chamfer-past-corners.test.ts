import { expect, it } from "vitest";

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
function removed(distance: number, right: number): number {
  const areaAt = (inset: number): number => {
    const missing = [3, right].reduce((sum, radius) => sum + (2 - Math.PI / 2) * Math.max(0, radius - inset) ** 2, 0);
    return (60 - 2 * inset) * (40 - 2 * inset) - missing;
  };
  const steps = 1000;
  const insets = Array.from({ length: steps }, (_, step) => ((step + 0.5) * distance) / steps);
  return insets.reduce((sum, inset) => sum + ((areaAt(0) - areaAt(inset)) * distance) / steps, 0);
}

const face = { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 } as const;
const TOP = { kind: "faceEdges", face: { bodyId: "body:block", key: "top", signature: face } } as const;

it.each([
  ["as wide as its corners", 3, 3],
  ["wider than its corners", 5, 3],
  ["wider than two of its corners", 5, 8],
])("bevels a top by a chamfer that is %s", async (_, distance, right) => {
  const result = await blendBlock(block(right), [], { kind: "chamfer", distance, rules: [TOP] });
  expect(result.removed).toBeCloseTo(removed(distance, right), 2);
  expect(result.keys.filter((key) => key.startsWith("f:chamfer"))).toHaveLength(8);
});

it("refuses a chamfer that would leave nothing of the top", async () => {
  const blend = blendBlock(block(3), [], { kind: "chamfer", distance: 20, rules: [TOP] });
  await expect(blend).rejects.toThrow(/^Chamfer failed/u);
});
