/*
 * Blends real solids at the ends of their floors and compares the change of volume with a number
 * worked out separately, so a ring that is cut short or hangs over the side shows up in the third
 * decimal. The first cases need two steps on one model, round corners and then the foot, and so
 * call the evaluation themselves; the others leave it to the block helper. The last one expects a
 * refusal.
 */
import { expect, it } from "vitest";

import { blendBlock, edgeRefs, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

// What is added was integrated over the part of the ring that stands on the floor.

it.each<[foot: string, BlendFields, added: number]>([
  ["fillet", { kind: "fillet", radius: 1 }, 13.1192],
  ["chamfer", { kind: "chamfer", distance: 1 }, 30.4734],
])(
  "a wall with round corners, flush with the sides of its floor, gets a %s at its foot",
  async (_foot, fields, added) => {
    // For the chamfer, the straight 56 of the foot adds 56 × 0.5 = 28; the other 2.4734 come from
    // the two round corners, where part of the ring would lie outside the floor.
    const model = emptyModel();
    const { context, state } = model;
    const { body } = await blendBlock(
      (make) => make.fuse(make.box([40, 60, 6]), make.box([10, 60, 25])),
      ["front|right#1", "back|right#1"],
      { kind: "fillet", radius: 2 },
      model,
    );
    // Has to be read before the step, which changes the shape in this same body record.
    const before = context.volumeOf(body.shape);
    const common = { id: "g", name: "Foot", suppressed: false, edges: edgeRefs(model, body, ["right#1|top#2"]) };
    await evaluateFilletChamfer({ radius: 1, distance: 1, ...common, ...fields }, state, context);
    expect(context.volumeOf(body.shape) - before).toBeCloseTo(added, 3);
    const names = body.faces.flatMap(({ key, aliases }) => aliases.concat(key));
    const word = fields.kind === "fillet" ? "round" : "chamfer";
    expect(names.filter((name) => name.startsWith("g:")).toSorted()).toEqual(
      [`g:${word}:0`, "g:new#1", "g:new#2"].toSorted(),
    );
  },
);

/**
 * The gap is what is left between the pin and the front side: radius 8 around y = 8 + gap.
 */
const pin =
  (gap: number): MakeSolid =>
  (make) =>
    make.fuse(make.box([40, 40, 5]), make.cylinder(8, 20, [20, 8 + gap, 0]));

// A whole ring of the chamfer would add 2π × 9 × 4.5 = 254.47; the missing 13.49 would lie beyond
// the side.
it.each<[what: string, MakeSolid, BlendFields, edges: readonly string[], added: number]>([
  ["touches a side", pin(0), { kind: "fillet", radius: 1 }, ["round|top#2~1", "round|top#2~2"], 10.3399],
  [
    "stands nearer to a side than its chamfer is wide",
    pin(1),
    { kind: "chamfer", distance: 3 },
    ["round|top#2"],
    240.9788,
  ],
])("a pin that %s gets a foot that ends there", async (_what, make, fields, edges, added) => {
  const { removed } = await blendBlock(make, edges, fields);
  expect(-removed).toBeCloseTo(added, 3);
});

/**
 * The rim comes within 31 − 28 = 3 of the back edge, less than the radius of 3.3, so the two
 * blends need the same strip.
 */
const drilled: MakeSolid = (make) => make.cut(make.box([44, 31, 4]), make.cylinder(2, 4, [12.5, 26, 0]));

it("refuses the rim of a hole whose blend would leave the edge beside it sharp", async () => {
  const edges = ["bottom|front", "back|bottom", "bottom|right", "bottom|round"];
  await expect(blendBlock(drilled, edges, { kind: "fillet", radius: 3.3 })).rejects.toThrow("Fillet failed");
});
