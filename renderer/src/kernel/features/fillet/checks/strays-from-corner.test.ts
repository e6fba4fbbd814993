import { expect, it } from "vitest";

import { blendBlock } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";

/** A flute in a side that is rounded above: the flute's upper edge passes smoothly into the upright ones. */
const fluted = () =>
  make.cut(blended("fillet", make.box([40, 30, 12]), 1, [20, 0, 12]), make.cylinder(3, 14, [20, 0, -1]));

it("bevels a flute below a rounded rim all round, when its upper edge is picked", async () => {
  const { removed } = await blendBlock(fluted, ["round#2|top"], { kind: "chamfer", distance: 0.5 });
  // 22 mm of upright edges, and 10.5 mm between them.
  const length = removed / (0.5 ** 2 / 2);
  expect(length).toBeGreaterThan(31.5);
  expect(length).toBeLessThan(32.5);
});
