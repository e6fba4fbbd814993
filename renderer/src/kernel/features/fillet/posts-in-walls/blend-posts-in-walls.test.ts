import { expect, it } from "vitest";

import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

/** A case with walls of 2, and in a corner a post that is as high as its rim, so far from both walls. */
const caseWithPost =
  (gap: number): MakeSolid =>
  (make) => {
    const hollow = make.cut(make.box([30, 30, 12]), make.box([26, 26, 12], [2, 2, 2]));
    return make.fuse(hollow, make.cylinder(3.5, 11, [2 + gap, 2 + gap, 1]));
  };

// What is removed was integrated over the post's free part.
it.each<[what: string, gap: number, edge: string, BlendFields, removed: number]>([
  ["rounded", 2, "round|top#1", { kind: "fillet", radius: 1 }, 2.0291],
  ["bevelled", 2, "round|top#1", { kind: "chamfer", distance: 1 }, 4.6573],
  ["rounded, and its back in the corner kept,", 3, "round#2|top#2", { kind: "fillet", radius: 0.4 }, 0.4362],
])("a post that runs into the walls of its case is %s at its top", async (_what, gap, edge, fields, removed) => {
  const result = await blendBlock(caseWithPost(gap), [edge], fields);
  expect(result.removed).toBeCloseTo(removed, 3);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual([`f:${word}:0`]);
});

it("refuses a fillet that would go on behind the post", async () => {
  const fillet = blendBlock(caseWithPost(2), ["round|top#1"], { kind: "fillet", radius: 2 });
  await expect(fillet).rejects.toThrow("Fillet failed");
});

it("bevels the inner edge of a case all round, past a post in its corner", async () => {
  const rim = ["front#2|top#1", "left#2|top#1", "round|top#1", "back#2|top#1", "right#1|top#1"];
  const { removed, keys } = await blendBlock(caseWithPost(2), rim, { kind: "chamfer", distance: 1 });
  expect(removed).toBeCloseTo(55.151, 2);
  expect(keys.filter((key) => key.startsWith("f:"))).toEqual(rim.map((_, place) => `f:chamfer:${place}`));
});
