import { expect, it } from "vitest";

import { blendBlock, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

/** Its upper front edge is parted by a notch, 1 deep and as high. */
const notched: MakeSolid = (make) => make.cut(make.box([40, 30, 10]), make.box([2, 2, 2], [20, -1, 9]));
/** A block at the foot of its wall parts the edge there. */
const bracket: MakeSolid = (make) =>
  make.fuse(make.fuse(make.box([40, 30, 4]), make.box([40, 4, 20])), make.box([2, 2, 2], [20, 3, 3]));

it.each<[string, MakeSolid, edge: string, BlendFields, removed: number]>([
  [
    "a fillet stops at a notch that is not as deep",
    notched,
    "front#1|top#1~1",
    { kind: "fillet", radius: 3 },
    20 * roundedOff(3),
  ],
  [
    "a chamfer stops at a notch that is not as deep",
    notched,
    "front#1|top#1~1",
    { kind: "chamfer", distance: 3 },
    20 * 4.5,
  ],
  [
    "a fillet stops at a block in its corner",
    bracket,
    "back#1|top#1~1",
    { kind: "fillet", radius: 3 },
    -20 * roundedOff(3),
  ],
])("%s", async (_case, make, edge, fields, removed) => {
  const result = await blendBlock(make, [edge], fields);
  expect(result.removed).toBeCloseTo(removed, 5);
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual([
    `f:${fields.kind === "fillet" ? "round" : "chamfer"}:0`,
  ]);
});
