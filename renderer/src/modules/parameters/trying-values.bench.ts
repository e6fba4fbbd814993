// oxlint-disable no-await-in-loop -- there is one kernel
import { beforeAll, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { inTurns } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { kernel, openSteps, state } from "#test/support/program/measured-document.ts";
import { BOX_AND_LID, LID_PARAMETER } from "#test/support/values/box-and-lid.ts";

import { parametersSlice } from "./parameters-slice.ts";

const { id } = LID_PARAMETER;
const ROUNDED = [
  ...BOX_AND_LID,
  stepOf("fillet", "round", { edges: [], rules: [{ kind: "convex", bodyId: "body:lid" }], radius: 1 }),
];
/**
 * Sixteen even steps from 4 to 14: n = 0 gives 4, and n = 15 gives 4 + 150 / 15 = 14.
 */
const VALUES = Array.from({ length: 16 }, (_, n) => 4 + (10 * n) / 15);
const actions = () => parametersSlice.of(state());

/** No value comes twice, since the kernel would remember its bodies. */
let shifts = 0;
/**
 * The lower eight values move up and the upper eight down by a thousandth with each call, so the
 * range narrows: the first call gives 4.001 to 13.999.
 */
function freshValues(): readonly number[] {
  shifts += 1;
  return VALUES.map((value, n) => value + (n < 8 ? shifts : -shifts) / 1000);
}

/**
 * Subscribes when called, so a preview that changed before the call goes unnoticed and the promise
 * waits for the next change.
 */
const nextPicture = () =>
  new Promise<void>((resolve) => {
    const stop = documentStore.subscribe(({ documentPreview }, former) => {
      if (documentPreview === former.documentPreview) return;
      stop();
      resolve();
    });
  });

async function drag(): Promise<void> {
  for (const value of freshValues()) {
    actions().previewParameterValue(id, value);
    await nextPicture();
  }
  // Ends without a commit, so the parameter itself keeps its value from round to round.
  await actions().endParameterPreview(false);
}

/**
 * The reference for `drag`: the heights go straight into the lid step and to the kernel, without
 * the parameters slice.
 */
async function bare(): Promise<void> {
  for (const height of freshValues()) {
    const features = ROUNDED.map((step) => (step.id === "lid" ? Object.assign({}, step, { height }) : step));
    await kernel.evaluate({ channel: "preview", revision: 0, features }).outcome;
  }
}

async function sweep(): Promise<void> {
  const values = freshValues();
  // Only the two ends of the fresh values go in; the sweep places its 16 samples itself.
  const parameters = [{ parameter: id, min: Math.min(...values), max: Math.max(...values) }];
  const result = await actions().runParameterSweep({ parameters, mode: "samples", samples: 16, combine: "all" });
  expect(result).toMatchObject({ passed: 16 });
}

async function edits(): Promise<void> {
  for (const value of freshValues()) await actions().editParameter({ id, value });
  await state().whenSettled();
}

beforeAll(() => openSteps(ROUNDED, { parameters: [LID_PARAMETER] }));

it("follows a slider at 80 % of the rate of bare previews", async () => {
  // 80 % of the rate means 1 / 0.8 = 1.25 times the time.
  report({ what: "16 previews by the slider", ...(await inTurns(drag, bare)), referenceIs: "bare", limit: 1.25 });
});

it("sweeps 16 samples in little more than the time of 16 edits", async () => {
  report({ what: "a sweep of 16 samples", ...(await inTurns(sweep, edits)), referenceIs: "16 edits", limit: 1.2 });
});
