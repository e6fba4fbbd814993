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

/** A plate with a rounded front edge; a wall with round corners is sunk into it there, down to where these end. */
const walledPlate = () =>
  [11, 29]
    .flatMap((x) => [5, 11].map((z) => make.cylinder(1, 2.4, [x, 0, z], [0, 1, 0])))
    .reduce(
      (plate, corner) => make.fuse(plate, corner),
      make.fuse(
        make.fuse(blended("fillet", make.box([40, 20, 5]), 0.6, [20, 0, 5]), make.box([20, 2.4, 6], [10, 0, 5])),
        make.box([18, 2.4, 8], [11, 0, 4]),
      ),
    );

it("rounds the front of a wall whether or not a smooth edge beside it is selected too", async () => {
  const [alone, together] = await Promise.all(
    [["front|top#1"], ["front|round#1", "front|top#1"]].map((edges) =>
      blendBlock(walledPlate, edges, { kind: "fillet", radius: 0.4 }),
    ),
  );
  expect(together?.removed).toBeCloseTo(alone?.removed ?? 0, 6);
});
