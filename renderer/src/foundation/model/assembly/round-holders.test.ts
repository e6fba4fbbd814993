/*
 * Builds a small mechanism with the real kernel and checks which bodies are found to hold each
 * round part. The sizes are chosen so that parts pass or fail by fit, by evenness or by the width
 * of their head.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps } from "#test/support/kernel/shape-steps.ts";

import { roundHolders } from "./round-holders.ts";

it("finds what holds bearings, screws and rods, and leaves levers and motors alone", async () => {
  const { bodies } = await (
    await openKernelSession()
  ).evaluate(
    shapeSteps({
      arm: ({ cut, box, cylinder }) =>
        cut(
          box([100, 30, 7], [-15, -15, 0]),
          cylinder(11.05, 8),
          cylinder(1.7, 8, [40, 0, 0]),
          cylinder(2.6, 8, [60, 0, 0]),
        ),
      frame: ({ fuse, box, cylinder }) => fuse(box([120, 30, 5], [-15, -15, -10]), cylinder(4, 20, [0, 0, -8])),
      // Fits the arm's bore with a gap of 0.05 and the frame's post with 0. Only the arm is
      // expected, since bores around a part go before pins inside it.
      bearing: ({ cut, cylinder }) => cut(cylinder(11, 7), cylinder(4, 7)),
      washer: ({ cut, cylinder }) => cut(cylinder(8, 1, [0, 0, 7]), cylinder(4.2, 1, [0, 0, 7])),
      // The head reaches 2.75, within 2.5 × 1.5 = 3.75.
      screw: ({ fuse, cylinder }) => fuse(cylinder(1.5, 10, [40, 0, -3]), cylinder(2.75, 3, [40, 0, 7])),
      // Fits the post, but reaches 42 to one end and 8 to the other.
      lever: ({ cut, box, cylinder }) => cut(box([50, 12, 2], [-8, -6, 8]), cylinder(4.2, 2, [0, 0, 8])),
      // The shaft fits, but the housing reaches at least 21, far over 2.5 × 2.5 = 6.25.
      motor: ({ fuse, box, cylinder }) => fuse(cylinder(2.5, 20, [60, 0, 0]), box([42, 42, 20], [39, -21, 7])),
      // Its bore matches the screw's radius, but 9 to the side of it.
      nut: ({ cut, cylinder }) => cut(cylinder(3, 2, [40, 9, 7]), cylinder(1.5, 2, [40, 9, 7])),
    }),
  );
  const holders = bodies.map((body) => [body.name, roundHolders(body, bodies).map(({ name }) => name)]);
  expect(Object.fromEntries(holders)).toMatchObject({
    bearing: ["arm"],
    washer: ["frame"],
    screw: ["arm"],
    lever: [],
    motor: [],
    nut: [],
  });
});
