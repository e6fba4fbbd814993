import { expect, it } from "vitest";

import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { blendBlock, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { blended, make as solids } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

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

it("goes on to a round wall that slants away from the end of the edge", async () => {
  const model = emptyModel();
  const { oc, volumeOf } = model.context;
  const angled = solids.fuse(solids.box([40, 40, 4]), solids.box([40, 4, 20]));
  const within = (solid: typeof angled) =>
    booleanWithHistory(oc, "common", solid, solids.cylinder(20, 20, [20, 23, 0])).shape;
  const [plain, bevelled] = [angled, blended("chamfer", angled, 1, [20, 4, 4])].map(within).map(volumeOf);
  const { removed } = await blendBlock(() => within(angled), ["back#1|top#2"], { kind: "chamfer", distance: 1 }, model);
  expect(-removed).toBeCloseTo((bevelled ?? 0) - (plain ?? 0), 4);
});
