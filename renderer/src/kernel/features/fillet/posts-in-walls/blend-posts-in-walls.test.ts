/*
 * Blends the top of a post that is sunk into two walls of an open case, alone or together with the
 * case's inner rim. The gap between the post's axis and the walls decides whether a blend still
 * ends in them, and so whether a volume or a refusal is expected.
 */
import { expect, it } from "vitest";

import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

/** A case with walls of 2, and in a corner a post that is as high as its rim, so far from both walls. */
const caseWithPost =
  (gap: number): MakeSolid =>
  (make) => {
    // The hollow reaches 2 above the box, so the case is open at the top and keeps a floor of 2.
    const hollow = make.cut(make.box([30, 30, 12]), make.box([26, 26, 12], [2, 2, 2]));
    // Starts 1 inside the floor and ends level with the rim at 12. With a radius of 3.5, a gap of
    // 2 fills the corner, which is 2.83 from the axis; at 3 it is 4.24 away, and a hollow stays
    // behind the post.
    return make.fuse(hollow, make.cylinder(3.5, 11, [2 + gap, 2 + gap, 1]));
  };

// What is removed was integrated over the post's free part.
it.each<[what: string, gap: number, edge: string, BlendFields, removed: number]>([
  ["rounded", 2, "round|top#1", { kind: "fillet", radius: 1 }, 2.0291],
  ["bevelled", 2, "round|top#1", { kind: "chamfer", distance: 1 }, 4.6573],
  ["rounded, and its back in the corner kept,", 3, "round#2|top#2", { kind: "fillet", radius: 0.4 }, 0.4362],
  [
    "rounded, with its back where it barely touches the walls,",
    3.3,
    "round#2|top#2",
    { kind: "fillet", radius: 1 },
    4.0189,
  ],
])("a post that runs into the walls of its case is %s at its top", async (_what, gap, edge, fields, removed) => {
  const result = await blendBlock(caseWithPost(gap), [edge], fields);
  expect(result.removed).toBeCloseTo(removed, 3);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  expect(result.keys.filter((key) => key.startsWith("f:"))).toEqual([`f:${word}:0`]);
});

// A bevel of 2 leaves the post a radius of 1.5 at the top, less than the 2 to the walls, so it
// would no longer end in them; a bevel of 1 leaves 2.5.
it.each<[what: string, edges: readonly string[], distance: number]>([
  ["would go on behind the post", ["round|top#1"], 2],
  ["also takes the lines down its walls", ["round|top#1", "right#1|round", "back#2|round"], 1],
])("refuses a bevel that %s", async (_what, edges, distance) => {
  const bevel = blendBlock(caseWithPost(2), edges, { kind: "chamfer", distance });
  await expect(bevel).rejects.toThrow("Chamfer failed");
});

it("refuses a bevel in the gap behind a post that would go on to its front", async () => {
  const bevel = blendBlock(caseWithPost(3.3), ["round#1|top#2"], { kind: "chamfer", distance: 1 });
  await expect(bevel).rejects.toThrow("Chamfer failed");
});

/**
 * The rounding of 4 shares the post's axis at a gap of 2, leaving 0.5 of material round the post.
 */
const roundedCase: MakeSolid = (make) => {
  const outside = make.cut(make.box([4, 4, 12]), make.cylinder(4, 12, [4, 4, 0]));
  return make.cut(caseWithPost(2)(make), outside);
};

it.each<[what: string, MakeSolid, rim: readonly string[]]>([
  ["square", caseWithPost(2), ["front#2|top#1", "left#2|top#1", "round|top#1", "back#2|top#1", "right#1|top#1"]],
  ["rounded", roundedCase, ["front#1|top#1", "left#2|top#1", "round#2|top#1", "back#2|top#1", "right#1|top#1"]],
])("bevels the inner edge of a case all round, past a post in its %s corner", async (_what, make, rim) => {
  const { removed, keys } = await blendBlock(make, rim, { kind: "chamfer", distance: 1 });
  // One amount for both cases: the shape of the outer corner must not change what the bevel takes
  // off.
  expect(removed).toBeCloseTo(55.151, 2);
  expect(keys.filter((key) => key.startsWith("f:"))).toEqual(rim.map((_, place) => `f:chamfer:${place}`));
});
