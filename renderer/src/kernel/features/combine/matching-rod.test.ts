/*
 * Continues a shaft or a hole with a second cylinder whose surface runs differently, and checks by
 * the number of faces that no seam stays between the two. Each case passes the tool through
 * `matchingRod` before `combine`.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { CombineOperation } from "#kernel/model/kernel-context.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { combine } from "./combine.ts";
import { matchingRod } from "./matching-rod.ts";

const { oc } = emptyModel().context;
const make = solidMaker(oc);

/** A cylinder as a sketch makes it, whose surface runs round the other way. */
const extruded = (foot: Vec3): TopoDS_Shape => {
  // The last direction sets where the circle begins, here on the Y axis.
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...foot), new oc.gp_Dir(0, 0, 1), new oc.gp_Dir(0, 1, 0));
  const circle = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, 5)).Edge();
  const disc = new oc.BRepBuilderAPI_MakeFace(new oc.BRepBuilderAPI_MakeWire(circle).Wire(), true).Face();
  return prismOf(oc, disc, [0, 0, 10]);
};

// A single shaft has its side and two ends, which makes 3; a block with one hole right through has
// 6 + 1 = 7. A wall left in two parts would add one.
it.each<[what: string, CombineOperation, () => TopoDS_Shape, () => TopoDS_Shape, faces: number]>([
  ["shaft that goes on", "join", () => make.cylinder(5, 10), () => extruded([0, 0, 10]), 3],
  ["shaft that overlaps itself", "join", () => extruded([0, 0, 0]), () => make.cylinder(5, 10, [0, 0, 5]), 3],
  [
    "hole from both sides",
    "cut",
    () => make.cut(make.box([30, 30, 20]), make.cylinder(5, 10, [15, 15, 0])),
    () => extruded([15, 15, 10]),
    7,
  ],
])("leaves no ring round a %s", (_what, operation, target, tool, faces) => {
  const model = emptyModel();
  const body = addBlock(model, target());
  // Comes before `combine`, since it compares the tool with the target's faces as they still are.
  const rod = matchingRod(model.context, body, addBlock(model, tool(), "body:tool"), operation === "cut");
  combine(model.context, body, rod, operation, "step", new Map());
  expect(body.faces).toHaveLength(faces);
});
