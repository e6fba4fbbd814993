/*
 * Times what one changed parameter costs the store in a large document, leaving out the kernel's
 * own work. A scripted kernel notes when its result is ready, and a subscriber notes when the
 * store last announced a change. One run adds the synchronous part of the edit to the span between
 * those two moments, and the fastest run is reported.
 */
import { beforeAll, expect, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import { createDocumentStore } from "./document-store.ts";

beforeAll(registerDocumentModel);

const BODIES = 200;

/** 200 sketches, each with an extrude that reads its dimension, and a fillet on every other body: 500 steps. */
const features = Array.from({ length: BODIES }, (_, n): readonly FeatureRecord[] => {
  const size = addRectangle(EMPTY_SKETCH, [0, 0], [n + 1, 5], { size: true }).sketch;
  const padId = `feature-extrude-${n}`;
  const common = { suppressed: false };
  return [
    { id: `feature-sketch-${n}`, name: `Sketch ${n}`, kind: "sketch", ...common, ...size },
    { id: padId, name: `Pad ${n}`, kind: "extrude", ...common, distance: n + 1, distanceExpression: `Sketch${n}.d1` },
    ...(n % 2 === 0
      ? [{ id: `feature-fillet-${n}`, name: "", kind: "fillet", ...common, radius: 1, targetBodyId: `body:${padId}` }]
      : []),
  ];
}).flat();

test("one edit among 500 steps and 200 bodies", async () => {
  expect(features).toHaveLength(500);
  const kernel = new ScriptedKernel();
  let answeredAt = 0;
  // The clock is read after the result is built, so building it is not charged to the store.
  kernel.evaluateSteps = (steps) => {
    const result = scriptedResult(steps);
    answeredAt = performance.now();
    return result;
  };
  const store = createDocumentStore();
  const state = store.getState;
  state().attachKernel(kernel);
  state().loadDocument(features);
  await kernel.finishAll();
  state().setSelection(state().evaluation.bodies.map(({ id }) => ({ kind: "body", bodyId: id })));

  let appliedAt = 0;
  store.subscribe(() => (appliedAt = performance.now()));
  // Calls itself down to run 0, so 40 makes 41 edits. The radius falls from 42 to 2 and differs
  // each time, as an unchanged value would leave nothing to compute.
  const timeEdit = async (run: number): Promise<readonly number[]> => {
    const { bodies } = state().evaluation;
    const start = performance.now();
    state().editFeatureParams("feature-fillet-100", { radius: 2 + run });
    const editMs = performance.now() - start;
    await kernel.finishAll();
    // Bodies are compared by identity: 199 must be the same objects as before, and the edited
    // fillet's alone is new.
    const kept = state().evaluation.bodies.filter((body, index) => body === bodies[index]);
    expect([kept.length, state().evaluation.bodies.length]).toEqual([BODIES - 1, BODIES]);
    const time = editMs + appliedAt - answeredAt;
    return run === 0 ? [time] : [time, ...(await timeEdit(run - 1))];
  };
  // Whatever else the computer does only adds to it.
  const best = Math.min(...(await timeEdit(40)));
  reportAgainstYardstick("an edit among 500 steps, outside the kernel", best, 3);
});
