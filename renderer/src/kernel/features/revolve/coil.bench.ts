/*
 * Times how long a kernel session takes to build and mesh a spring of 60 turns, and checks that
 * the body is valid.
 */
import { expect, it } from "vitest";

import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { disc, revolved, WORLD } from "#test/support/kernel/profile-steps.ts";

it("builds and meshes a spring of 60 turns", async () => {
  const session = await openKernelSession();
  const spring = (turns: number) => session.evaluate(revolved(WORLD, disc(1, 10), { helix: { pitch: 3, turns } }));
  // A short spring goes first, so that one-off start-up work stays out of the measured time.
  await spring(3);
  const start = performance.now();
  const { bodies } = await spring(60);
  reportAgainstYardstick("a spring of 60 turns, step to mesh", performance.now() - start, 6000);
  expect(bodies).toMatchObject([{ valid: true }]);
});
