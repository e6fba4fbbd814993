/*
 * Rounds the corner between two sides of a plate after a second line has continued the first side
 * in the same plane. The reference comes from the plain rectangle, and in the longer outline its
 * two named sides no longer meet.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";

/** Lines from each corner to the next, called after where they begin. */
function plate(corners: Readonly<Record<string, Vec2>>): readonly FeatureRecord[] {
  const names = Object.keys(corners);
  const points = Object.fromEntries(Object.entries(corners).map(([name, corner]) => [`${name}-start`, corner]));
  const curves = Object.fromEntries(
    names.map((name, index) => {
      // The remainder closes the outline: after the last corner comes the first again.
      const next = names[(index + 1) % names.length] ?? name;
      return [name, { kind: "line", a: `${name}-start`, b: `${next}-start` }] as const;
    }),
  );
  return [sketchStep("s", { points, curves }), extrudeStep("a", "s", { distance: 10 })];
}

/**
 * What a radius of 4 takes off a right-angled corner 10 high: a square of 16 less its quarter
 * circle, about 34.34 in volume.
 */
const offCorner = (1 - Math.PI / 4) * 4 ** 2 * 10;

it.each([
  ["its old end", 40],
  ["a place before that", 25],
])("a rounded corner stays at the end of its side when a second line makes that longer from %s", async (_, end) => {
  const session = await openKernelSession();
  const { bodies } = await session.evaluate(plate({ front: [0, 0], right: [40, 0], back: [40, 20], left: [0, 20] }));
  const key = "a:side:0:front|a:side:0:right";
  const edge = { bodyId: "body:a", key, signature: bodies[0]?.edges.find((candidate) => candidate.key === key) };
  // `more` lies between `front` and `right`, so with 40 a flush seam stands just where the
  // recorded edge was, while the corner is now at 60.
  const result = await session.evaluate([
    ...plate({ front: [0, 0], more: [end, 0], right: [60, 0], back: [60, 20], left: [0, 20] }),
    { id: "f", name: "", suppressed: false, kind: "fillet", radius: 4, edges: [edge] },
  ]);
  expect(result.errors).toEqual({});
  expect(result.bodies[0]?.volume).toBeCloseTo(12000 - offCorner, 3);
});
