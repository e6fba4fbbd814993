/*
 * Expects an error, not a solid, when one edge of a slightly bent block is blended, by fillet and
 * by chamfer alike.
 */
import { expect, it } from "vitest";

import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

/** Its front bends by 5°, and a part of its top slants along it. */
const wedge: MakeSolid = (make) => {
  const [cos, sin] = [Math.cos(0.1), Math.sin(0.1)];
  const placement = [cos, 0, -sin, 0, 0, 1, 0, 0, sin, 0, cos, 0, 40, 0, 9, 1];
  // The cutter's underside passes through z = 9 at x = 40 and falls by tan(0.1) per millimetre, so
  // it takes material off the 12 mm high prism from about x = 10 on, the bend at x = 45 included.
  const slant = make.placed(make.box([200, 200, 50], [-100, -100, 0]), placement);
  const corners = [
    [0, 0],
    [45, 0],
    [75, 2.62],
    [75, 20],
    [0, 20],
  ] as const;
  return make.cut(make.prism(corners, 12), slant);
};

it.each<BlendFields>([
  { kind: "fillet", radius: 1 },
  { kind: "chamfer", distance: 1 },
])("refuses %o at a slight bend between faces that lean differently", async (fields) => {
  await expect(blendBlock(wedge, ["front#2|top#2"], fields)).rejects.toThrow(
    /bend by less than 6° between faces that lean differently/u,
  );
});
