/*
 * Blends outlines in which arcs of round bodies meet other walls at inner corners, and compares
 * the volume taken off with integrated values. The joined cones have no such value: the same body
 * is built with its seam in two places, and both must lose the same volume.
 */
import { expect, it } from "vitest";

import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { blendBlock, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

const joinedDiscs: MakeSolid = (make) => make.fuse(make.cylinder(17, 10), make.cylinder(8.5, 10, [16.5, 0, 0]));

// At each height the blend leaves the union of two smaller discs, whose area was integrated.
it.each<[what: string, side: string, BlendFields, removed: number]>([
  ["bevels the bottom", "bottom", { kind: "chamfer", distance: 0.5 }, 14.813699],
  ["rounds the top", "top", { kind: "fillet", radius: 0.5 }, 6.375386],
])("%s of two joined discs all round", async (_what, side, fields, removed) => {
  // Edge keys join the names of both faces in alphabetical order, so the side comes first in
  // "bottom|round#1" and last in "round#1|top".
  const rim = ["round#1", "round#2"].map((wall) => [wall, side].toSorted().join("|"));
  const result = await blendBlock(joinedDiscs, rim, fields);
  expect(result.removed).toBeCloseTo(removed, 4);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  expect(result.keys).toEqual(["bottom", `f:${word}:0`, `f:${word}:1`, "round#1", "round#2", "top"]);
});

/**
 * The handle leaves the head at y = ±10, where x ≈ 17.3. The slot reaches from beyond the head's
 * left side to x = 6.
 */
const spanner: MakeSolid = (make) =>
  make.cut(make.fuse(make.cylinder(20, 8), make.box([120, 20, 8], [0, -10, 0])), make.box([36, 14, 8], [-30, -7, 0]));

it("rounds the top of a spanner with a wide handle", async () => {
  const signature = { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 } as const;
  const top = { kind: "faceEdges", face: { bodyId: "body:block", key: "top", signature } } as const;
  const { removed, keys } = await blendBlock(spanner, [], { kind: "fillet", radius: 1, rules: [top] });
  // At each height it leaves an outline that lies further in, whose area was integrated.
  expect(removed).toBeCloseTo(81.002, 2);
  // One strip for each edge of the top: two arcs of the head, three sides of the handle and three
  // of the slot.
  expect(keys.filter((key) => key.startsWith("f:"))).toHaveLength(8);
});

const { oc } = emptyModel().context;
function cone(x: number, low: number, high: number) {
  // Negative radii draw the section on the other side of the axis, which moves the seam but not
  // the shape. For x = 15 and low = -9 it starts at x = 6 instead of 24.
  const section = [
    [x, 0, 0],
    [x + low, 0, 0],
    [x + high, 0, 10],
    [x, 0, 10],
  ] as const;
  return turnOf(oc, polygonFace(oc, section), [x, 0, 0], [0, 0, 1]);
}
/** The seam of the smaller one is on its outer side or inside the other. */
const joinedCones =
  (outwards: 1 | -1): MakeSolid =>
  (make) =>
    make.fuse(cone(0, 17, 14), cone(15, 9 * outwards, 7 * outwards));

const bevelledOff = async (outwards: 1 | -1): Promise<number> => {
  const rim = ["round#1|top", "round#2|top"];
  return (await blendBlock(joinedCones(outwards), rim, { kind: "chamfer", distance: 0.5 })).removed;
};

it("bevels joined cones wherever their seams lie", async () => {
  expect(await bevelledOff(1)).toBeCloseTo(await bevelledOff(-1), 5);
});
