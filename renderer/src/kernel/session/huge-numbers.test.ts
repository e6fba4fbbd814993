/*
 * Checks that a sketch with coordinates of 4e11 or 3e14 does not keep the ordinary steps after it
 * from being built.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

/**
 * Shared by both cases, so the second also runs after the first huge sketch.
 */
const session = await openKernelSession();

const spline: WrittenSketch = {
  points: { a: [0, 0], b: [3e14, 5], c: [10, 40] },
  curves: { s: { kind: "spline", mode: "fit", points: ["a", "b", "c", "a"] } },
};

it.each([
  ["circle", circles([0, 0, 4e11])],
  ["spline", spline],
])("builds the rest of a model in which a %s is absurdly large", async (_, huge) => {
  const { sketches, bodies } = await session.evaluate([
    sketchStep("huge", huge),
    extrudeStep("giant", "huge"),
    sketchStep("square", rectangle([0, 0], 3, 3)),
    extrudeStep("block", "square"),
  ]);
  expect(sketches.map(({ featureId }) => featureId)).toContain("square");
  // The square has an area of 9, so 90 means a block 10 high.
  expect(bodies.at(-1)).toMatchObject({ id: "body:block", volume: expect.closeTo(90) });
  // Bounds the triangles of the first body, whichever it is.
  expect(bodies[0]?.mesh.indices.length).toBeLessThan(1e6);
});
