/*
 * Checks blends that are just large enough to leave nothing of a face beside them, and that
 * slightly larger ones are refused. Each body is simple enough for the removed volume to be worked
 * out by hand as section times length. Material added in a concave edge counts as negative. Face
 * names show which faces are gone and that the new ones are all there.
 */
import { expect, it } from "vitest";

import { blendBlock, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

/**
 * The sizes below follow from these: 3.5 is half the width of 7, and 3 is the whole thickness.
 */
const strap: MakeSolid = (make) => make.box([30, 7, 3]);
/**
 * The wall is 9 - 6.6 = 2.4 thick, so roundings of 1.2 from both sides meet at the mean radius of
 * 7.8.
 */
const tube: MakeSolid = (make) => make.cut(make.cylinder(9, 12), make.cylinder(6.6, 12));
/** With walls of 3. */
const tray: MakeSolid = (make) => make.cut(make.box([40, 30, 12]), make.box([34, 24, 12], [3, 3, 2]));
/**
 * At the plate's corners two bevels overlap in a pyramid of 1.5 ** 3 / 3, which must not be
 * counted twice; the perimeter is 100.
 */
const drilled: MakeSolid = (make) => make.cut(make.box([30, 20, 1.5]), make.cylinder(2, 1.5, [15, 10, 0]));
/** It rises by 5, and is 25 deep. */
const stair: MakeSolid = (make) => make.fuse(make.box([40, 25, 2]), make.box([20, 25, 7]));
/**
 * The floor is 5 wide, which two roundings of 2.5 fill.
 */
const groove: MakeSolid = (make) => make.cut(make.box([40, 25, 10]), make.box([5, 25, 10], [10, 0, 4]));

const STRAP_END = ["front|right", "back|right"];
const SIDES = ["front", "right", "back", "left"];

it.each<[string, MakeSolid, edges: readonly string[], BlendFields, removed: number, usedUp: readonly string[]]>([
  ["the end of a strap", strap, STRAP_END, { kind: "fillet", radius: 3.5 }, 6 * roundedOff(3.5), ["right"]],
  ["the end of a strap, to a point", strap, STRAP_END, { kind: "chamfer", distance: 3.5 }, 3 * 3.5 ** 2, ["right"]],
  [
    "the rim of a tube",
    tube,
    ["round#1|top", "round#2|top"],
    { kind: "fillet", radius: 1.2 },
    2 * roundedOff(1.2) * 2 * Math.PI * 7.8,
    ["top"],
  ],
  [
    "the rim of a tray, round its corners",
    tray,
    SIDES.flatMap((side) => [`${side}#1|top#2`, `${side}#2|top#2`]),
    { kind: "chamfer", distance: 1.5 },
    1.5 ** 2 * 2 * (37 + 27),
    [],
  ],
  ["the side of a strap", strap, ["front|top"], { kind: "fillet", radius: 3 }, 30 * roundedOff(3), ["front"]],
  [
    "the side of a strap, with two distances",
    strap,
    ["front|top"],
    { kind: "chamfer", mode: "twoDistances", distance: 3, distance2: 5 },
    30 * 7.5,
    ["front"],
  ],
  [
    "all sides of a plate with a hole",
    drilled,
    SIDES.map((side) => `${side}|top`),
    { kind: "chamfer", distance: 1.5 },
    (100 * 1.5 ** 2) / 2 - (4 * 1.5 ** 3) / 3,
    SIDES,
  ],
  ["a riser, from below", stair, ["right#1|top#2"], { kind: "fillet", radius: 5 }, -25 * roundedOff(5), []],
  ["a riser, from both ends", stair, ["right#1|top#1", "right#1|top#2"], { kind: "fillet", radius: 2.5 }, 0, []],
  [
    "the floor of a groove",
    groove,
    ["right#1|top#2", "left#2|top#2"],
    { kind: "fillet", radius: 2.5 },
    -50 * roundedOff(2.5),
    [],
  ],
])("a blend may use up %s", async (_case, make, edges, fields, removed, usedUp) => {
  const result = await blendBlock(make, edges, fields);
  expect(result.removed).toBeCloseTo(removed, 6);
  // Faces that were merged keep their other names as aliases, so a number is found even where two
  // roundings became one face.
  const names = result.body.faces.flatMap(({ key, aliases }) => aliases.concat(key));
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  // Sorting as text works while there are at most ten edges; the tray has eight.
  expect(names.filter((name) => name.startsWith("f:")).toSorted()).toEqual(edges.map((_, at) => `f:${word}:${at}`));
  expect(names.filter((name) => usedUp.includes(name))).toEqual([]);
});

it("all edges of a strap may be rounded by half its thickness, with balls at the corners", async () => {
  const { removed, keys } = await blendBlock(strap, [], {
    kind: "fillet",
    radius: 1.5,
    rules: [{ kind: "convex", bodyId: "body:block" }],
  });
  // A rectangle of 27 by 4, grown by the radius on all sides.
  expect(30 * 7 * 3 - removed).toBeCloseTo(27 * 4 * 3 + 31 * Math.PI * 1.5 ** 2 + (4 / 3) * Math.PI * 1.5 ** 3, 6);
  // The sides are 3 high and lose 1.5 from above and from below; only the 27 by 4 flats remain.
  expect(keys.filter((key) => !key.startsWith("f:"))).toEqual(["bottom", "top"]);
});

// Twice 3.52 is 7.04, over the width of 7, and 3.02 is over the thickness of 3. Even a thousandth
// smaller, neither fits.
it.each<[edges: readonly string[], BlendFields]>([
  [STRAP_END, { kind: "fillet", radius: 3.52 }],
  [["front|top"], { kind: "chamfer", distance: 3.02 }],
])("but not need more of it than there is: %s", async (edges, fields) => {
  await expect(blendBlock(strap, edges, fields)).rejects.toThrow(/^(?:Fillet|Chamfer) failed/u);
});
