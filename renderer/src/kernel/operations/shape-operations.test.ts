/*
 * Runs operations of the complete library on a box of 10 by 20 by 30, plain or drilled, and
 * compares volumes, bounds and face histories with values worked out by hand. The tests share one
 * context, so a search that runs out of calls must leave it usable for the next.
 */
import { expect, it } from "vitest";

import { facesOf, solidsOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { near } from "#test/support/values/near.ts";

import { healShape, removeFaces, scaleUnequally, splitWithTimeLimit } from "./shape-operations.ts";

const { context } = emptyModel();
const { oc } = context;

const box = () => new oc.BRepPrimAPI_MakeBox(10, 20, 30).Shape();

/**
 * The drill reaches from z = -1 to 39, so the hole is open at both ends and takes away 2 · 2 · π ·
 * 30 = 120π.
 */
function drilledBox() {
  const axis = new oc.gp_Ax2(new oc.gp_Pnt(5, 5, -1), new oc.gp_Dir(0, 0, 1));
  const drill = new oc.BRepPrimAPI_MakeCylinder(axis, 2, 40).Shape();
  return new oc.BRepAlgoAPI_Cut(box(), drill, new oc.Message_ProgressRange()).Shape();
}

it("removes a hole, and the other faces keep their names", async () => {
  const model = emptyModel();
  const body = addBlock(model, drilledBox());
  const hole = facesOf(oc, body.shape).filter((_, index) => body.faces[index]?.key === "round");
  const result = await removeFaces(context, body.shape, hole);
  if (!result) throw new Error("nothing was removed");

  expect(context.volumeOf(result.shape)).toBeCloseTo(6000, 6);
  expect(hole.map((face) => result.history.isDeleted(face))).toEqual([true]);
  const named = context.nameResult(result.shape, result.history, [body], new Map(), () => "new");
  expect(named.map(({ key }) => key)).toEqual(addBlock(model, result.shape, "again").faces.map(({ key }) => key));
});

it("answers null for a face whose neighbours never meet", async () => {
  const shape = box();
  // The four neighbours of a box face are parallel in pairs, so extending them never closes the
  // gap.
  expect(await removeFaces(context, shape, facesOf(oc, shape).slice(0, 1))).toBeNull();
});

it("gives a search up after so many calls, and then goes on with the same library", async () => {
  const shape = drilledBox();
  // The first six faces are those of the box, which leaves the wall of the hole. With a whole
  // minute allowed, the share of work is what ends the first two searches.
  const search = (part: number) => removeFaces(context, shape, facesOf(oc, shape).slice(6), 60_000, part);
  expect([await search(1e-4), await search(1e-3)]).toEqual([null, null]);
  expect(context.volumeOf((await search(1))?.shape ?? shape)).toBeCloseTo(6000, 6);
});

it("splits, and tells what became of the faces of body and tool", async () => {
  const shape = box();
  const plane = new oc.gp_Pln(new oc.gp_Pnt(0, 0, 10), new oc.gp_Dir(0, 0, 1));
  const tool = new oc.BRepBuilderAPI_MakeFace(plane, -50, 50, -50, 50).Face();
  const result = await splitWithTimeLimit(context, [shape], [tool]);
  if (!result) throw new Error("nothing was split");

  const volumes = solidsOf(oc, result.shape).map((solid) => Math.round(context.volumeOf(solid)));
  expect(volumes.toSorted((a, b) => a - b)).toEqual([2000, 4000]);
  // The plane at z = 10 halves the four sides, while bottom and top stay whole. The tool's face
  // counts once, although both solids border on it.
  const pieces = [...facesOf(oc, shape), tool].map((face) => result.history.modified(face).length);
  expect(pieces).toEqual([2, 2, 2, 2, 1, 1, 1]);
});

it("scales each axis by its own factor about the centre", async () => {
  // The volume changes by 2 · 1 · 0.25 = 0.5. In z, 0 goes to 8 - 8 · 0.25 = 6 and 30 to 8 + 22 ·
  // 0.25 = 13.5.
  const scaled = await scaleUnequally(context, drilledBox(), [10, 0, 8], [2, 1, 0.25]);
  expect(context.volumeOf(scaled) / ((6000 - 120 * Math.PI) / 2)).toBeCloseTo(1, 3);
  expect(context.boundsOf(scaled).flat()).toEqual(near([-10, 0, 6, 10, 20, 13.5], 2));
});

it("turns a solid that is inside out, also after it has given up another", async () => {
  // Using up all 10 calls makes healShape stop the library, so the next call has to work after
  // that.
  expect(await healShape(context, box().Reversed(), 10)).toEqual({ shape: null, calls: 10 });
  const { shape: healed } = await healShape(context, box().Reversed(), 1e6);
  expect(healed && isValidShape(oc, healed) && context.volumeOf(healed)).toBeCloseTo(6000, 6);
});
