/*
 * Checks that a blend runs all round the outline of two overlapping discs, past the corners where
 * their walls meet, by the volume it removes and the faces that are left.
 */
import { expect, it } from "vitest";

import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

/**
 * The smaller disc spans x = 8 to 25, so it sticks out of the larger one, which ends at 17.
 */
const joinedDiscs: MakeSolid = (make) => make.fuse(make.cylinder(17, 10), make.cylinder(8.5, 10, [16.5, 0, 0]));

// At each height the blend leaves the union of two smaller discs, whose area was integrated.
it.each<[what: string, side: string, BlendFields, removed: number]>([
  ["bevels the bottom", "bottom", { kind: "chamfer", distance: 0.5 }, 14.813699],
  ["rounds the top", "top", { kind: "fillet", radius: 0.5 }, 6.375386],
])("%s of two joined discs all round", async (_what, side, fields, removed) => {
  // An edge is named by its two faces in alphabetical order: bottom|round#1, but round#1|top.
  const rim = ["round#1", "round#2"].map((wall) => [wall, side].toSorted().join("|"));
  const result = await blendBlock(joinedDiscs, rim, fields);
  expect(result.removed).toBeCloseTo(removed, 4);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  expect(result.keys).toEqual(["bottom", `f:${word}:0`, `f:${word}:1`, "round#1", "round#2", "top"]);
});
