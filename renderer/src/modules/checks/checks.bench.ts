// oxlint-disable no-await-in-loop -- there is one document
import { expect, it, vi } from "vitest";

import type { CheckRecord } from "#store/checks/check-record.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { blockStep } from "#test/support/kernel/shown-model.ts";
import { bodyTarget, faceTarget, kernel, openSteps, state } from "#test/support/program/measured-document.ts";

import { checkResultsStore, checksStale } from "./results-store.ts";
import { runChecksNow } from "./run-in-background.ts";

/**
 * Blocks 10 wide at steps of 12: b0 spans 0 to 10 and b1 spans 12 to 22, which leaves gaps of 2.
 */
const BLOCKS = Array.from({ length: 21 }, (_, n) => blockStep(`b${n}`, [12 * n, 0, 0], [12 * n + 10, 10, 10]));

/** Of all blocks but the last. */
const CHECKS = Array.from({ length: 40 }, (_, n) => {
  // `n % 19` runs from 0 to 18, so the pairs go from b0 and b1 to b18 and b19, then start over. No
  // check names b20, the block that gets edited.
  const [a, b] = [`b${n % 19}`, `b${(n % 19) + 1}`];
  // The limits are chosen to pass: gaps of 2 against 1, faces at 90° against 89, a height of 10
  // against 11 and a volume of 1000 against 900. Five kinds in 40 rounds make 200 checks.
  return Object.entries({
    clearance: { a: `body:${a}`, b: `body:${b}`, min: 1 },
    distance: { a: bodyTarget(a), b: faceTarget(b, "+X"), min: 1 },
    angle: { a: faceTarget(a, "+Z"), b: faceTarget(b, "+X"), min: 89 },
    length: { target: bodyTarget(a), quantity: "height", max: 11 },
    volume: { bodies: [`body:${a}`], min: 900 },
  }).map(([kind, params]): CheckRecord => ({ id: `${kind}-${n}`, kind, params }));
}).flat();

/** The median of edits of the last block, each until the checks are current again. */
async function timeOfEdit(): Promise<number> {
  const times: number[] = [];
  for (let edit = 0; edit < 31; edit += 1) {
    const start = performance.now();
    // Adding the number of checks keeps the two series apart: heights 11 to 41 without checks, 211
    // to 241 with 200. So no edit repeats an earlier height.
    state().editFeatureParams("b20", { height: 11 + edit + state().checks.length });
    await state().whenSettled();
    await runChecksNow();
    times.push(performance.now() - start);
  }
  // Of 31 sorted times, index 15 has 15 on either side.
  return times.toSorted((a, b) => a - b)[15] ?? 0;
}

it("takes over the results of 200 checks that an edit doesn't touch", async () => {
  await openSteps(BLOCKS);
  const without = await timeOfEdit();
  state().commitChecks(CHECKS);
  await state().whenSettled();
  // This run works out all results once, before the spies are set, so that they count only what
  // the edits cause.
  await runChecksNow();
  const queries = [vi.spyOn(kernel, "measureClearance"), vi.spyOn(kernel, "measureDistance")];
  const withChecks = await timeOfEdit();
  const passed = [...checkResultsStore.getState().results.values()].filter((result) => result.state === "pass");
  // All 200 pass without a single call for a measurement, which shows that the results were taken
  // over rather than measured again.
  expect([checksStale(), passed.length, ...queries.map(({ mock }) => mock.calls.length)]).toEqual([false, 200, 0, 0]);
  reportAgainstYardstick("what 200 checks add to an edit", withChecks - without, 10);
});
