import { expect, it } from "vitest";

import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

const plate: MakeSolid = (make) => make.box([30, 20, 8]);
const bracket: MakeSolid = (make) => make.fuse(make.box([30, 20, 4]), make.box([4, 20, 20]));
const bulging: MakeSolid = (make) => make.fuse(make.box([61, 44, 36]), make.cylinder(15, 36, [61, 22, 0]));

/** Breaks out of the flat side, beside the lower end of the edge between that and the round one. */
const broken: MakeSolid = (make) => make.cylinder(1.6, 14, [60, 6, 0]);

it.each<[string, MakeSolid, drill: MakeSolid, edge: string, edgeOfDrilled: string, BlendFields]>([
  [
    "beside the edge of a plate",
    plate,
    (make) => make.cylinder(2, 8, [15, 4, 0]),
    "front|top",
    "front|top",
    { kind: "chamfer", distance: 3 },
  ],
  [
    "at the foot of a wall",
    bracket,
    (make) => make.cylinder(1.5, 20, [7, 10, 0]),
    "right#1|top#2",
    "right#1|top#2",
    { kind: "fillet", radius: 4 },
  ],
  [
    "that breaks out of a side",
    bulging,
    broken,
    "right#1|round",
    "right#1|round#2",
    { kind: "fillet", radius: 3, overflow: "notch" },
  ],
])("a hole %s goes through a blend as if drilled last", async (_case, make, drill, edge, edgeOfDrilled, fields) => {
  const model = emptyModel();
  const tools = solidMaker(model.context.oc);
  const whole = await blendBlock(make, [edge], fields);
  const expected = model.context.volumeOf(tools.cut(whole.body.shape, drill(tools)));
  const result = await blendBlock((maker) => maker.cut(make(maker), drill(maker)), [edgeOfDrilled], fields, model);
  expect(model.context.volumeOf(result.body.shape)).toBeCloseTo(expected, 3);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual([`f:${word}:0`]);
});
