/*
 * Checks that a blend near a hole or pin gives the same solid whichever is made first. Each case
 * blends the plain solid and then changes it, which yields the expected volume; then it changes
 * the solid first and blends that. The two volumes must agree, and the blend must still be a
 * single named face.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

const plate: MakeSolid = (make) => make.box([30, 20, 8]);
/**
 * The wall takes up x from 0 to 4. The hole at x = 7 with radius 1.5 starts at 5.5, so a fillet of
 * 4 at the wall's foot, reaching x = 8, runs into it.
 */
const bracket: MakeSolid = (make) => make.fuse(make.box([30, 20, 4]), make.box([4, 20, 20]));
/**
 * The cylinder meets the side x = 61 at y = 7 and y = 37. The hole spans x from 58.4 to 61.6, so
 * it breaks through that side close to the first of these edges.
 */
const bulging: MakeSolid = (make) => make.fuse(make.box([61, 44, 36]), make.cylinder(15, 36, [61, 22, 0]));

type Change = (make: ReturnType<typeof solidMaker>, solid: TopoDS_Shape) => TopoDS_Shape;
const drill =
  (radius: number, height: number, foot: Vec3): Change =>
  (make, solid) =>
    make.cut(solid, make.cylinder(radius, height, foot));

// The edge has two keys because the change can alter the numbering: "right#1|round" becomes
// "right#1|round#2" once the hole is there.
it.each<[string, MakeSolid, change: Change, edge: string, edgeOfChanged: string, BlendFields]>([
  [
    "a hole beside the edge of a plate",
    plate,
    drill(2, 8, [15, 4, 0]),
    "front|top",
    "front|top",
    { kind: "chamfer", distance: 3 },
  ],
  [
    "a hole at the foot of a wall",
    bracket,
    drill(1.5, 20, [7, 10, 0]),
    "right#1|top#2",
    "right#1|top#2",
    { kind: "fillet", radius: 4 },
  ],
  [
    "a hole that breaks out of a side, at the lower end of the edge,",
    bulging,
    drill(1.6, 14, [60, 6, 0]),
    "right#1|round",
    "right#1|round#2",
    { kind: "fillet", radius: 3, overflow: "notch" },
  ],
  [
    "a pin beside the edge of a plate",
    plate,
    (make, solid) => make.fuse(solid, make.cylinder(3, 10, [15, 4, 4])),
    "front|top",
    "front|top#2",
    { kind: "chamfer", distance: 3 },
  ],
])("%s is there as if made after the blend", async (_case, make, change, edge, edgeOfChanged, fields) => {
  const model = emptyModel();
  const tools = solidMaker(model.context.oc);
  const whole = await blendBlock(make, [edge], fields);
  const expected = model.context.volumeOf(change(tools, whole.body.shape));
  const result = await blendBlock((maker) => change(maker, make(maker)), [edgeOfChanged], fields, model);
  expect(model.context.volumeOf(result.body.shape)).toBeCloseTo(expected, 3);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  // A second key here would mean that the hole or pin had split the blend into several faces.
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual([`f:${word}:0`]);
});
