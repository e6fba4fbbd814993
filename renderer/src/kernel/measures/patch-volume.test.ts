/*
 * Lofts a tube through three circles, hollows it and compares the volumes below its two curved
 * sides with those of plain cylinders.
 */
import { expect, it } from "vitest";

import { loftThrough } from "#kernel/features/loft/loft-through.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import { outerWireOnly } from "#kernel/operations/pieces/closed-solid.ts";
import { context, make, shell } from "#test/support/kernel/hollowed-solids.ts";

import { volumeBelowPatch } from "./patch-volume.ts";

const { oc, describeFace } = context;

it("measures the free-form sides of a lofted pipe, the inner one of which is a part of its surface", async () => {
  const wires = [0, 20, 50].flatMap((x) => {
    const ends = facesOf(oc, make.cylinder(10, 1, [x, 0, 30], [1, 0, 0]));
    // Of each disc only the end that looks towards −x is kept, which leaves one circle for each x.
    return ends.filter((face) => describeFace(face).normal?.[0] === -1).map((end) => outerWireOnly(oc, end));
  });
  const { shape } = loftThrough(context, wires, { isMatched: true });
  const pipe = await shell(shape, { open: ["left", "right"], thickness: 2 });
  const sides = facesOf(oc, pipe.shape).filter((face) => !describeFace(face).normal);
  const volumes = sides.map((face) => volumeBelowPatch(oc, face, 1e-5));
  // Radii of 10 and 8 give 100 and 64; the inner side looks towards the axis, so it counts as
  // negative. The height of 30 cancels out.
  expect(volumes).toEqual([100, -64].map((square) => expect.closeTo(square * 50 * Math.PI, 3)));
});
