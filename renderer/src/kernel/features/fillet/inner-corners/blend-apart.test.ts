/*
 * Builds a link from two discs joined by a web and rounds the same two edges twice: both in one
 * fillet step, then each in a step of its own. The results must agree in volume, so the stepwise
 * one serves as the reference and no volume is worked out by hand.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, polygon, sketchStep } from "#test/support/kernel/solid-steps.ts";

it("rounds the top of a link's web together with the rim of its disc, as if one had come after the other", async () => {
  const onto = { operation: "join", targetBodyId: "body:disc" } as const;
  const steps = [
    sketchStep("large", circles([-20, 0, 11])),
    extrudeStep("disc", "large"),
    sketchStep("sides", polygon([-20, -11], [20, -9], [20, 9], [-20, 11])),
    extrudeStep("web", "sides", { ...onto, distance: 6 }),
    sketchStep("small", circles([20, 0, 9])),
    extrudeStep("end", "small", onto),
  ];
  const session = await openKernelSession();
  const [body] = (await session.evaluate(steps)).bodies;
  const round = (id: string, ...keys: readonly string[]) => ({
    id,
    name: id,
    kind: "fillet",
    suppressed: false,
    radius: 1,
    edges: keys.map((key) => {
      // Both edges are looked up on the body before any rounding, so in the stepwise run the
      // second fillet also carries the signature its edge had before the first.
      const edge = body?.edges.find((other) => other.key === key);
      return { bodyId: "body:disc", key, signature: edge };
    }),
  });
  const [top, rim] = ["web:end:0|web:side:0:line0", "end:end:0|end:side:0:circle0"];
  const together = await session.evaluate([...steps, round("f", top, rim)]);
  const inTurn = await session.evaluate([...steps, round("f", top), round("g", rim)]);
  expect(together.errors).toEqual({});
  expect(together.bodies[0]?.volume).toBeCloseTo(inTurn.bodies[0]?.volume ?? 0, 4);
});
