import { expect, it } from "vitest";

import { blendBlock } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";

/** 14 high, with a hole in a side that ends half a millimetre before a corner; the edge below the next side is rounded. */
const drilledHexagon = () => {
  const corners = Array.from({ length: 6 }, (_, corner): [number, number] => {
    const angle = (corner * Math.PI) / 3;
    return [40 * Math.cos(angle), 40 * Math.sin(angle)];
  });
  const hole = make.cylinder(5.5, 20, [-14, -20 * Math.sqrt(3), 7], [0, 1, 0]);
  return blended("fillet", make.cut(make.prism(corners, 14), hole), 1.5, [-30, -10 * Math.sqrt(3), 0]);
};

it("rounds an edge that ends at an earlier rounding, over the mouth of a hole", async () => {
  const [wide, narrower] = await Promise.all(
    [2, 1.9].map((radius) => blendBlock(drilledHexagon, ["front#2|left"], { kind: "fillet", radius })),
  );
  expect((wide?.removed ?? 0) / (narrower?.removed ?? 0)).toBeCloseTo((2 / 1.9) ** 2, 2);
});
