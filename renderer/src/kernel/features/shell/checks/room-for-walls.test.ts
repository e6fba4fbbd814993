/*
 * Asks of small solids whether walls of a given thickness leave any room at all, and whether
 * single faces lose theirs. The sizes are chosen so that thicknesses just below and above the
 * limit give different answers.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { losesWall, mayLeaveRoom } from "./room-for-walls.ts";

const model = emptyModel();
const make = solidMaker(model.context.oc);
const box = make.box([60, 40, 10]);
const tube = make.cut(make.cylinder(10, 30), make.cylinder(7, 30));
/**
 * A wheel of radius 10 with one tooth, 1.6 mm wide, that stands out by 3 mm.
 */
const toothed = make.fuse(make.cylinder(10, 8), make.box([13, 1.6, 8], [0, -0.8, 0]));

const cube = make.box([12, 12, 12]);
const die = filletOrChamferWithHistory(model.context.oc, "fillet", cube, model.context.edgesOf(cube), 2).shape;

/** A lid with walls of 3 mm, whose top is rounded all round. */
const topEdges = model.context
  .topologyOf(box)
  .edges.filter((_, index) => model.context.topologyOf(box).edgeGeoms[index]?.midpoint[2] === 10);
const dome = filletOrChamferWithHistory(model.context.oc, "fillet", box, topEdges, 5).shape;
/**
 * The cut starts at the bottom and goes up 7 of the 10 mm, so the lid is open below.
 */
const lid = make.cut(dome, make.box([54, 34, 7], [3, 3, 0]));

/**
 * Opens the faces with the given keys; a key that no face has is passed over.
 */
function requestFor(shape: TopoDS_Shape, open = ["top"]) {
  const { faces } = addBlock(model, shape);
  const openFaces = new Set([...faces.keys()].filter((index) => open.includes(faces[index]?.key ?? "")));
  return { solid: { shape, faces }, openFaces, thicknesses: new Map() };
}

// In the box 9.9 of 10 mm leaves a gap of 0.1 mm under the open top. The tube is 10 - 7 = 3 mm
// thick: two walls of 1.4 mm take 2.8 of that, two of 2.5 mm would need 5.
it.each([
  ["a floor that nearly fills the box", box, 9.9, true],
  ["a floor higher than the box", box, 10.5, false],
  ["walls that nearly meet in a tube", tube, 1.4, true],
  ["walls that meet in a tube", tube, 2.5, false],
  ["walls thicker than those of a lid with a round edge", lid, 4, false],
])("knows whether there is room behind %s", (_case, shape, thickness, room) => {
  expect(mayLeaveRoom(model.context, requestFor(shape), thickness)).toBe(room);
});

// Walls of 10 mm on the three closed sides leave 12 - 10 = 2 mm each way. The round edges between
// the openings lie so near that they would fill this room if they counted as walled.
it("leaves round edges between openings out of account, which go with them", () => {
  const request = requestFor(die, ["top", "right", "front"]);
  expect(mayLeaveRoom(model.context, request, 10)).toBe(true);
});

// Two walls of 0.7 mm take 1.4 of the tooth's 1.6 mm, but two of 1 mm need 2, so its flat sides
// lose theirs while the wheel still has plenty of room.
it.each([
  [0.7, false, false],
  [1, true, false],
])("knows whether walls of %s mm fit into a tooth, and round its wheel", (thickness, isFlatLost, isRoundLost) => {
  const request = requestFor(toothed);
  // One face without room is enough for true, so flat and round faces are asked about separately.
  const loses = (surface: string) => losesWall(model.context, request, thickness, (face) => face.surface === surface);
  expect([mayLeaveRoom(model.context, request, thickness), loses("plane"), loses("cylinder")]).toEqual([
    true,
    isFlatLost,
    isRoundLost,
  ]);
});
