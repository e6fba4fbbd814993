/*
 * Passes three cylinders to `HeldBodies` once and then checks which of their meshes were prepared
 * for drawing.
 */
import { expect, it } from "vitest";

import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { isMeshPrepared } from "#view/mesh/mesh-prep.ts";

import { HeldBodies } from "./held-bodies.ts";

it("waits for no meshes of linked copies, which are drawn with that of their source", () => {
  const size = { radius: 5, height: 10, sides: 100, rows: 101 };
  const source = cylinderBody("source", [0, 0, 0], size);
  // The offset of 20 along x stands in the last four numbers, as in a matrix stored by columns,
  // and agrees with the place of the copies.
  const placement = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 20, 0, 0, 1];
  const instance = { featureId: "copies", index: 0, sourceBodyId: "source", placement };
  const copy = cylinderBody("copy", [20, 0, 0], size, { instance });
  // Linked like the other copy, but with a face colour of its own, so it is expected to need its
  // own mesh.
  const painted = cylinderBody("painted", [20, 0, 0], size, { instance, faceStyles: { top: { color: "#ff0000" } } });
  const bodies = [source, copy, painted];
  new HeldBodies(() => {}).shown({ bodies, ghostBodies: [] }, 0);
  expect(bodies.map(({ mesh }) => isMeshPrepared(mesh))).toEqual([true, false, true]);
});
