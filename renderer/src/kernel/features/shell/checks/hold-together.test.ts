/*
 * Opens only the top of a box with various holes and asks whether the walls of the remaining faces
 * could be one piece.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { mayHoldTogether } from "./hold-together.ts";

const model = emptyModel();
const make = solidMaker(model.context.oc);
const box = make.box([60, 40, 30]);
/** From the top, which is open, so that its walls hang on nothing else. */
const withHole = (x: number, depth: number) => make.cut(box, make.cylinder(3, depth, [x, 20, 30 - depth]));

// With the top open, the faces of a hole touch the outer ones only if it reaches the floor.
// Otherwise distance decides: at x = 7 with radius 3 the hole is 4 mm from the side, which two
// walls of 2 mm just bridge. The last hole ends 20 mm above the floor, too far from everything.
it.each<[name: string, solid: TopoDS_Shape, mayHold: boolean]>([
  ["a box", box, true],
  ["a hole down to the floor", withHole(30, 30), true],
  ["a hole whose end is near the floor", withHole(30, 25), true],
  ["a hole beside a wall", withHole(7, 10), true],
  ["a hole that ends in the midst of the room", withHole(30, 10), false],
])("knows whether walls of 2 mm hold together in %s", (_name, shape, mayHold) => {
  const { faces } = addBlock(model, shape);
  // The top is found by height, as the centroids of the other faces lie lower.
  const openFaces = new Set([faces.findIndex(({ centroid }) => centroid[2] > 29.9)]);
  // The empty map gives every face the thickness passed below.
  const request = { solid: { shape, faces }, openFaces, thicknesses: new Map<number, number>() };
  expect(mayHoldTogether(model.context, request, 2)).toBe(mayHold);
});
