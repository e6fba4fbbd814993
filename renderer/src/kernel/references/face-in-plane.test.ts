/*
 * Records a side of a whole plate, then uses it in one evaluation after a notch has split it: as a
 * plane to sketch on, mirror about, offset from and extrude up to, and as the face for two holes.
 */
import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, faceRef, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

it("draws on the side of a plate, drills it, mirrors about it and reaches up to it, though a notch has halved it", async () => {
  const session = await openKernelSession();
  const plate = rectangle([0, 0], 60, 40);
  const before = await session.evaluate([sketchStep("s", plate), extrudeStep("e", "s")]);
  const plane = { kind: "face", face: faceRef(before, "body:e", "e:side:0:line0") } as const;
  // The circle of radius 5 around 30 on the front line leaves that side in two pieces, 0 to 25 and
  // 35 to 60. The step ids stay the same, so the recorded key still applies.
  const notched = [
    sketchStep("s", together(plate, circles([30, 0, 5]))),
    extrudeStep("e", "s", {
      profile: { kind: "sketch", featureId: "s", regions: ["circle0+line0+line1+line2+line3"] },
    }),
  ];
  const fields = { suppressed: false, keepOriginal: true, bodyIds: ["body:e"], plane };
  const { errors, warnings, sketches, datums, bodies } = await session.evaluate([
    ...notched,
    sketchStep("on", rectangle([5, 2], 4, 4), plane),
    { id: "m", name: "Mirror", kind: "mirror", ...fields },
    stepOf("constructionPlane", "p", { definition: { kind: "offset", base: plane, distance: 7 } }),
    sketchStep("far", rectangle([0, 0], 4, 4), { kind: "plane", plane: "XZ", offset: -20 }),
    extrudeStep("up", "far", { extent: { kind: "toObject", target: plane } }),
    stepOf("hole", "h", {
      face: plane.face,
      placements: [10, 50].map((u) => ({ kind: "point", u, v: 5 })),
      holeType: "simple",
      diameter: 4,
      extent: { kind: "blind", depth: 6 },
    }),
  ]);
  expect([errors, warnings]).toEqual([{}, {}]);
  expect([sketches.length, datums?.[0]?.center[1]]).toEqual([3, -7]);
  // The plate less half a disc, 10 high, less two holes of radius 2 and depth 6.
  const drilled = (60 * 40 - (Math.PI * 25) / 2) * 10 - 2 * Math.PI * 4 * 6;
  // The mirror step runs before the holes, so its copy still has the 48π that they take from the
  // original.
  expect(bodies.map(({ volume }) => volume)).toEqual(near([drilled, drilled + 48 * Math.PI, 4 * 4 * 20], 3));
});
