/*
 * Compares a hollowed fork of two pipes with a second fork along the same bends that has a smaller
 * radius. The room expected inside is thus built as a solid of its own, so that the overlap of the
 * two pipes needs no formula.
 */
import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { arc, disc, spline, swept, sweepStep, WORLD, xy } from "#test/support/kernel/profile-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/** Two pipes that bend away from each other. */
async function fork(radius: number, right: WrittenSketch, left: WrittenSketch) {
  const curves = Object.keys(left.curves ?? {});
  const path = { kind: "sketchCurves", featureId: "left", curves } as const;
  const other = sweepStep(path, { id: "g", operation: "join", targetBodyId: "body:f" });
  const pipe = await showModel(...swept(WORLD, disc(radius), right));
  return pipe.with(...WORLD.sketch("left", left, xy()), other);
}

it.each([
  ["evenly", arc([30, 0], [30, 30], [0, 0]), arc([-30, 0], [0, 0], [-30, 30])],
  ["along splines", spline([0, 0], [4, 20], [20, 40]), spline([0, 0], [-4, 20], [-20, 40])],
])("hollows a fork of pipes bent %s, where the library finds no border between the walls", async (_, right, left) => {
  const [whole, room] = [await fork(8, right, left), await fork(6, right, left)];
  const faces = ["f:start:0", "f:end:0", "g:end:0"].map((key) => whole.face("f", key));
  // The wall of 2 is the difference between the radii 8 and 6. All three flat ends are opened, so
  // no wall closes the room there, and the material left is the thick fork less the thin one.
  const hollow = await whole.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
  expect(hollow.body("f").volume).toBeCloseTo(whole.body("f").volume - room.body("f").volume, 1);
});
