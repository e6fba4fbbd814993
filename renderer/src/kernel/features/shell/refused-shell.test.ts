/*
 * Builds a pulley with a pin and a six-sided hole, asks for a shell that has to be refused, and
 * then goes on from the same steps without that shell. All evaluations share one session, so harm
 * done by the refused shell to a shape kept there would show in the volume at the end.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { revolved, WORLD } from "#test/support/kernel/profile-steps.ts";
import { extrudeStep, faceRef, polygon, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const across: PlaneRef = { kind: "plane", plane: "XZ", offset: 0 };
const along: PlaneRef = { kind: "plane", plane: "YZ", offset: -26 };
const hexagon = Array.from({ length: 6 }, (_, corner): Vec2 => {
  // The half step puts the corners at 30, 90, 150 degrees and so on, so the hexagon stands on a
  // corner. Its lowest one lies at 2.1 - 2 = 0.1, just above the bottom of the wheel.
  const angle = (corner + 0.5) * (Math.PI / 3);
  return [4 + 2 * Math.cos(angle), 2.1 + 2 * Math.sin(angle)];
});

it("leaves a pulley whole that it can't hollow: a rod joined to it afterwards was lost", async () => {
  const session = await openKernelSession();
  const wheel = polygon([4, 0], [25, 0], [25, 2], [19, 4], [19, 6], [25, 8], [25, 10], [4, 10]);
  const base = revolved(WORLD, wheel);
  // The later steps name the body they change, so the wheel is evaluated by itself first to learn
  // its id.
  const [{ id: targetBodyId } = { id: "" }] = (await session.evaluate(base)).bodies;
  const join = { operation: "join", symmetric: true, targetBodyId } as const;
  const steps = [
    ...base,
    sketchStep("pin profile", rectangle([3.5, 5.5], 3, 3), across),
    extrudeStep("pin", "pin profile", { ...join, distance: 28 }),
    sketchStep("hole profile", polygon(...hexagon), along),
    extrudeStep("hole", "hole profile", { operation: "cut", distance: 52, targetBodyId }),
  ];
  const pulley = await session.evaluate(steps);
  const bottom = pulley.bodies[0]?.faces.find(({ normal }) => normal?.[2] === -1)?.key ?? "";
  const shell = stepOf("shell", "shell", {
    bodyId: targetBodyId,
    faces: [faceRef(pulley, targetBodyId, bottom)],
    thickness: 1.2,
  });
  expect((await session.evaluate([...steps, shell])).errors).toEqual({
    shell: expect.stringContaining("does not fit"),
  });

  const rod = [
    sketchStep("rod profile", rectangle([18.5, 7.6], 10, 3), across),
    extrudeStep("rod", "rod profile", { ...join, distance: 31 }),
  ];
  // The shell is left out here: the rod joins the pulley as it was before the refusal.
  const { bodies } = await session.evaluate([...steps, ...rod]);
  expect(bodies[0]?.volume).toBeCloseTo(16_908.5426, 3);
});
