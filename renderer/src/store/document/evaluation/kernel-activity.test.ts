/*
 * Drives the store with a scripted kernel and a faked clock to check when its work becomes
 * visible. Activity and queries both have to last 2000 ms before the state holds them, and both
 * leave it as soon as they end. Microtasks stay real, so the promises between store and kernel
 * still settle.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { everybodyReacted, ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { createDocumentStore } from "../document-store.ts";

// The clock of `performance` is faked along with the timers, because the refresh interval is
// measured with `performance.now()`.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] }));
afterEach(() => void vi.useRealTimers());

it("shows work that takes two seconds, and its progress ten times a second", async () => {
  const kernel = new ScriptedKernel();
  const store = createDocumentStore();
  store.getState().attachKernel(kernel);
  await everybodyReacted();
  const report = (done: number): number | undefined => {
    kernel.report({ phase: "model", done, total: 9, featureId: null, featureName: null });
    return store.getState().kernelActivity?.progress?.done;
  };
  const shown = [report(1)];
  vi.advanceTimersByTime(1999);
  shown.push(report(2));
  // The timer set by the first report fires now and reads the activity of this moment, so 2
  // appears and not 1. Report 3 comes 0 ms later and changes nothing.
  vi.advanceTimersByTime(1);
  shown.push(store.getState().kernelActivity?.progress?.done, report(3));
  // The refresh needs more than 100 ms, so 101 is the smallest step that lets 4 through.
  vi.advanceTimersByTime(101);
  shown.push(report(4));
  expect(shown).toEqual([undefined, undefined, 2, 2, 4]);

  await kernel.finish();
  expect(store.getState().kernelActivity).toBeNull();
  // The next job has two seconds of its own.
  store.getState().deleteFeature("feature-extrude-5");
  await everybodyReacted();
  // The job ends after half its waiting time, which clears its timer. A timer left running would
  // fire within the next 5000 ms.
  vi.advanceTimersByTime(1000);
  await kernel.finish();
  vi.advanceTimersByTime(5000);
  expect(store.getState().kernelActivity).toBeNull();
});

it("shows a query that takes as long, for the user to stop", async () => {
  const kernel = new ScriptedKernel();
  const store = createDocumentStore();
  store.getState().attachKernel(kernel);
  const query = { what: "the distance query", cancel: () => {} };
  kernel.setQuery(query);
  vi.advanceTimersByTime(1999);
  const shown = [store.getState().kernelQuery];
  vi.advanceTimersByTime(1);
  shown.push(store.getState().kernelQuery);
  kernel.setQuery(null);
  shown.push(store.getState().kernelQuery);
  expect(shown).toEqual([null, query, null]);
});
