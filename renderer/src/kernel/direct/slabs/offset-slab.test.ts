/*
 * Offsets the wall of a bore of radius 3 both ways and checks that the slab is a valid solid of
 * the expected volume, with the key of the bore on its moved wall.
 */
import { expect, it } from "vitest";

import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { offsetSlab } from "./offset-slab.ts";

const model = emptyModel();
const { context } = model;
const { topologyOf, isSolidValid, volumeOf } = context;
const make = solidMaker(context.oc);

// The bore's outward normal points at its axis, so 1 narrows radius 3 to 2, and −1 widens it to 4.
it.each([
  [1, Math.PI * (9 - 4) * 10],
  [-1, Math.PI * (16 - 9) * 10],
])("a slab of %s mm on a whole bore fills a ring that bears the name of the bore", (distance, volume) => {
  const bored = make.cut(make.box([20, 20, 10]), make.cylinder(3, 10, [10, 10, 0]));
  const { faces } = addBlock(model, bored);
  const index = faces.findIndex(({ key }) => key === "round");
  const topology = topologyOf(bored);
  const [face, geom] = [topology.faces[index], faces[index]];
  if (!face || !geom) throw new Error("No bore");
  const slab = offsetSlab(context, "s", 2, { face, geom, topology, index }, distance);
  expect([isSolidValid(slab.shape), volumeOf(slab.shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  const moved = slab.faces.find(({ key }) => key === "round")?.id;
  expect(moved).toMatchObject({ type: "cylinder", radius: expect.closeTo(3 - distance) });
  // The old wall and the two ends count as sides.
  expect(slab.faces.map(({ key }) => key).toSorted()).toEqual(["round", "s:side:2:0", "s:side:2:1", "s:side:2:2"]);
});
