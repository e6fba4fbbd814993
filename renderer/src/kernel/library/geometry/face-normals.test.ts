/*
 * Checks outward normals on round faces of simple solids, where the right answer can be read off
 * the coordinates.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { near } from "#test/support/values/near.ts";

import type { TopoDS_Shape } from "../oc.ts";
import { facesOf } from "../shapes.ts";

import { faceNormalAt, faceNormalNear } from "./face-normals.ts";

const oc = await loadKernelLibrary();
const make = solidMaker(oc);
/**
 * Radius 3 about the vertical line x = 10, y = 15, from z = −5 to 15, so it passes right through
 * the box, which is 10 high.
 */
const rod = make.cylinder(3, 20, [10, 15, -5]);

function roundFace(shape: TopoDS_Shape) {
  const face = facesOf(oc, shape).find((one) => new oc.BRepAdaptor_Surface(one, true).GetType() !== "GeomAbs_Plane");
  if (!face) throw new Error("no round face");
  return face;
}

// For the half rod, x stays below 10, so the nearest point to [20, 18, 3] is [10, 18, 3] with
// normal [0, 1, 0]. The whole cylinder would give a slanted one.
it.each<[string, TopoDS_Shape, point: Vec3, normal: Vec3]>([
  ["a rod", rod, [20, 15, 3], [1, 0, 0]],
  ["a bore, towards its axis", make.cut(make.box([20, 30, 10]), rod), [20, 15, 3], [-1, 0, 0]],
  // Only half the rod is left, and its own nearest point lies on its border.
  ["half a rod", make.cut(rod, make.box([20, 30, 30], [10, 0, -10])), [20, 18, 3], [0, 1, 0]],
])("points out of %s", (_case, shape, point, normal) => {
  // With `normal` null, the function has to work the answer out instead of handing back a known
  // one.
  const found = faceNormalNear(oc, roundFace(shape), { normal: null }, point);
  expect(found).toEqual(near(normal, 9));
});

it("knows that a pole has no normal", () => {
  // The top of the ball, where the derivative along u vanishes and the cross product has no
  // length.
  const pole = [0, 0, 5] as const;
  expect(faceNormalAt(oc, roundFace(make.ball(5)), pole)).toBeNull();
});
