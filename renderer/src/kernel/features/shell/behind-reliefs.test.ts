/*
 * Shells a box that carries an engraved or raised letter and checks that the cavity stays plain,
 * and that too deep a letter is refused.
 */
import { expect, it } from "vitest";

import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { box, context, make, noRoom, shell } from "#test/support/kernel/hollowed-solids.ts";

const { oc, volumeOf, isSolidValid } = context;

/** An O, 6 mm wide and 8 mm high: the library finds no walls along curves as tight as these. */
function letter(z: number, height: number) {
  // The ellipse is 2 longer than it is wide: 8 by 6 outside and 6.4 by 4.4 inside leave a stroke
  // 0.8 wide.
  const oval = (width: number) => {
    const plane = new oc.gp_Ax2(new oc.gp_Pnt(12, 15, z), new oc.gp_Dir(0, 0, 1), new oc.gp_Dir(0, 1, 0));
    const curve = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Elips(plane, width / 2 + 1, width / 2)).Edge();
    const outline = new oc.BRepBuilderAPI_MakeWire(curve).Wire();
    return prismOf(oc, new oc.BRepBuilderAPI_MakeFace(outline, true).Face(), [0, 0, height]);
  };
  return make.cut(oval(6), oval(4.4));
}

const ROOM = 36 * 26 * 18;

it.each([
  ["engraved", make.cut(box, letter(19.4, 0.6))],
  ["raised", make.fuse(box, letter(20, 0.6))],
])("walls behind %s letters are flat", async (_case, solid) => {
  const { shape } = await shell(solid, { open: ["bottom"] });
  // Only a plain cavity takes away exactly ROOM; walls that followed the letter would change the
  // volume.
  expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volumeOf(solid) - ROOM, 4)]);
});

it("walls that letters would nearly cut through are refused", async () => {
  // The letter goes down to z = 18.2, just 0.2 above the cavity.
  await expect(shell(make.cut(box, letter(18.2, 1.8)), { open: ["bottom"] })).rejects.toThrow(noRoom(2));
});
