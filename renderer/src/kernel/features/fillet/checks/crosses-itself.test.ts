import { expect, it } from "vitest";

import { blendBlock } from "#test/support/kernel/blend-block.ts";
import { blended, make } from "#test/support/kernel/edited-part.ts";

/** A tee whose foot is rounded on the right at the back; the bevel of its upright runs out in there. */
const tee = () => {
  const plain = make.fuse(make.box([48, 26, 6]), make.box([6, 26, 42], [21, 0, 6]));
  return blended("chamfer", blended("fillet", plain, 1, [37, 26, 6]), 0.5, [27, 26, 30]);
};

it("rounds the edge of a bevel that runs out in an earlier rounding", async () => {
  const { removed } = await blendBlock(tee, ["back|round#2"], { kind: "fillet", radius: 0.5 });
  const section = 0.5 ** 2 * (Math.tan(Math.PI / 8) - Math.PI / 8);
  expect(removed / section).toBeGreaterThan(42);
  expect(removed / section).toBeLessThan(43);
});
