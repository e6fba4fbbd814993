/*
 * Asks of simple solids, open at their top, whether walls leave any room in them and whether a
 * narrow part would lose its room. The thicknesses lie on both sides of the limit in each solid.
 */
import { expect, it } from "vitest";

import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import type { TopoDS_Shape } from "../../library/oc.ts";

import { losesWall, mayLeaveRoom } from "./room-for-walls.ts";

const model = emptyModel();
const make = solidMaker(model.context.oc);
const box = make.box([60, 40, 10]);
/**
 * The material is 10 - 7 = 3 thick, so walls from both sides meet at 1.5: at 1.4 a gap of 0.2 is
 * left.
 */
const tube = make.cut(make.cylinder(10, 30), make.cylinder(7, 30));
/**
 * The tooth is 1.6 wide and closes at 0.8, while the cylinder still has plenty of room.
 */
const toothed = make.fuse(make.cylinder(10, 8), make.box([13, 1.6, 8], [0, -0.8, 0]));

/** Open at its top. */
function requestFor(shape: TopoDS_Shape) {
  const { faces } = addBlock(model, shape);
  const top = faces.findIndex(({ key }) => key === "top");
  return { solid: { shape, faces }, openFaces: new Set([top]), thicknesses: new Map() };
}

it.each([
  ["a floor that nearly fills the box", box, 9.9, true],
  ["a floor higher than the box", box, 10.5, false],
  ["walls that nearly meet in a tube", tube, 1.4, true],
  ["walls that meet in a tube", tube, 2.5, false],
])("knows whether there is room behind %s", (_case, shape, thickness, room) => {
  expect(mayLeaveRoom(model.context, requestFor(shape), thickness)).toBe(room);
});

it.each([
  [0.7, false],
  [1, true],
])("knows whether walls of %s mm fit into a tooth", (thickness, isLost) => {
  const request = requestFor(toothed);
  expect([mayLeaveRoom(model.context, request, thickness), losesWall(model.context, request, thickness)]).toEqual([
    true,
    isLost,
  ]);
});
