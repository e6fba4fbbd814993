/*
 * Checks that the warm-up gives way to real work, and that a full run leaves every step cached.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { SMALL_PART, warmUp } from "./warm-up.ts";

it("builds a sound part, until there is real work", async () => {
  const session = await openKernelSession();
  let turns = 0;
  // The fourth question gets 4 > 3, so three steps are evaluated and the fourth is not.
  await warmUp(session, () => ++turns > 3);
  expect(session.cacheInfo().entries).toBe(3);
  await warmUp(session, () => false);
  const result = await session.evaluate(SMALL_PART);
  expect(result).toMatchObject({
    errors: NO_ENTRIES,
    warnings: NO_ENTRIES,
    bodies: [{ valid: true }],
    stats: { evaluatedFeatures: 0 },
  });
});
