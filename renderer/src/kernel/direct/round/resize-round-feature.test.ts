/*
 * Checks that changing the radius of a hole through a doubly curved side gives the same volume and
 * face keys as drilling the barrel at that radius from the start.
 */
import { expect, it } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { editedPart, make } from "#test/support/kernel/edited-part.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

const { oc, volumeOf } = emptyModel().context;

/** A solid of 30 in height that is 20 wide at both ends and 28 in its middle. */
function barrel(): TopoDS_Shape {
  const loft = new oc.BRepOffsetAPI_ThruSections(true, false, 1e-6);
  for (const [index, radius] of [10, 14, 10].entries()) {
    const axes = new oc.gp_Ax2(new oc.gp_Pnt(0, 0, 15 * index), new oc.gp_Dir(0, 0, 1));
    const rim = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, radius)).Edge();
    loft.AddWire(new oc.BRepBuilderAPI_MakeWire(rim).Wire());
  }
  return loft.Shape();
}

/**
 * The drill runs from y = -20 to 20, past the widest radius of 14, so both mouths lie in the
 * curved side.
 */
const drilled = (radius: number) => make.cut(barrel(), make.cylinder(radius, 40, [0, -20, 9], [0, 1, 0]));

it.each([2.5, 1.5])("gives a hole across a barrel the radius %s as if it had been drilled so", async (radius) => {
  const part = editedPart(drilled(2));
  const growth = volumeOf(drilled(radius)) - volumeOf(part.body.shape);
  const hole = part.face(0, 0, 11);
  // A positive distance narrows the hole: 2 - 2.5 = -0.5 widens it to 2.5, and the growth is then
  // negative.
  expect(await part.grow("offsetFace", { faces: [hole], distance: 2 - radius })).toBeCloseTo(growth, 2);
  expect(part.keys()).toEqual(editedPart(drilled(2)).keys());
});
