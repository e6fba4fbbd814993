/*
 * Drives a fresh store with a scripted kernel whose status and results each test sets by hand.
 * Covered are the first evaluation, a failed one, and a kernel that is given up while a job runs.
 * The tests depend on the order of status reports, microtasks and finished jobs.
 */
import { expect, it } from "vitest";

import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { createDocumentStore } from "../document-store.ts";

const loading = { status: "loading", message: "Loading CAD kernel…", progress: 0.5, loadMs: null } as const;

it("evaluates the document as soon as the kernel is ready, and tells how it is", async () => {
  const kernel = new ScriptedKernel(loading);
  const store = createDocumentStore();
  store.getState().attachKernel(kernel);
  const settled = store.getState().whenSettled();
  expect(store.getState()).toMatchObject({ kernelStatus: "loading", kernelProgress: 0.5, evaluationPending: true });
  // Nothing was awaited since the attaching, so its request is still queued and there is no job
  // yet. The ready status therefore queues a second one; whichever runs first sets documentJob,
  // and the other returns without asking.
  kernel.setStatus({ status: "ready", message: "Ready", progress: 1, loadMs: 7, notice: "The kernel was restarted." });
  await kernel.finishAll();
  await settled;
  expect(store.getState()).toMatchObject({ kernelLoadMs: 7, kernelNotice: "The kernel was restarted." });
  expect(store.getState().evaluation.bodies).toHaveLength(2);
});

it("keeps the former evaluation when the kernel fails, and settles all the same", async () => {
  const kernel = new ScriptedKernel();
  const store = createDocumentStore();
  store.getState().attachKernel(kernel);
  await kernel.finishAll();
  const { evaluation } = store.getState();

  store.getState().deleteFeature("feature-extrude-5");
  // The status is not "error" here, so the job's own message becomes kernelMessage.
  await kernel.finish(new Error("Out of memory"));
  await store.getState().whenSettled();
  expect(store.getState()).toMatchObject({ kernelMessage: "Out of memory", evaluationPending: false });

  kernel.setStatus({ ...loading, status: "error", message: "The kernel keeps crashing" });
  store.getState().undo();
  store.getState().renameFeature("feature-extrude-1", "Plate");
  await store.getState().whenSettled();
  // Once the status is "error", a failed request leaves kernelMessage alone, unlike "Out of
  // memory" above.
  expect(store.getState().kernelMessage).toBe("The kernel keeps crashing");
  expect(store.getState().evaluation).toBe(evaluation);
});

it("says nothing but what the user can do when the kernel is given up in the middle of its work", async () => {
  const kernel = new ScriptedKernel();
  const store = createDocumentStore();
  store.getState().attachKernel(kernel);
  // Lets the request that attachKernel queued as a microtask reach the kernel, so a job is running
  // when the status changes.
  await Promise.resolve();
  kernel.setStatus({ ...loading, notice: "The kernel was restarted." });
  kernel.setStatus({ ...loading, status: "error", message: "Save your work and restart the app." });
  await kernel.finish(new Error("The kernel crashed"));
  const { kernelMessage, kernelNotice, evaluationError } = store.getState();
  expect([kernelMessage, kernelNotice]).toEqual(["Save your work and restart the app.", null]);
  // The error status first wrote its own message here. The job is still the current one, so its
  // failure then replaces evaluationError but not kernelMessage.
  expect(evaluationError?.message).toBe("The kernel crashed");
});
