import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, faceRef, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";

it("draws on the side of a plate, and mirrors about it, though a notch has divided it in halves", async () => {
  const session = await openKernelSession();
  const plate = rectangle([0, 0], 60, 40);
  const before = await session.evaluate([sketchStep("s", plate), extrudeStep("e", "s")]);
  const plane = { kind: "face", face: faceRef(before, "body:e", "e:side:0:line0") } as const;
  const notched = [
    sketchStep("s", together(plate, circles([30, 0, 5]))),
    extrudeStep("e", "s", {
      profile: { kind: "sketch", featureId: "s", regions: ["circle0+line0+line1+line2+line3"] },
    }),
  ];
  const fields = { suppressed: false, keepOriginal: true, bodyIds: ["body:e"], plane };
  const { errors, warnings, sketches, bodies } = await session.evaluate([
    ...notched,
    sketchStep("on", rectangle([5, 2], 4, 4), plane),
    { id: "m", name: "Mirror", kind: "mirror", ...fields },
  ]);
  expect([errors, warnings]).toEqual([{}, {}]);
  expect([sketches.length, bodies.length]).toEqual([2, 2]);
});
