/*
 * Checks that the kernel client survives the loss of its worker: the test kills the first worker
 * in the middle of an evaluation and expects the same call to deliver its result from a second
 * one. The list of workers, filled by the factory, tells the test which one to kill and how many
 * were started.
 */
import { expect, test } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";
import { WorkerKernelAdapter } from "#kernel/client/worker-kernel-adapter.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

/**
 * The sketches share their geometry but not their ids, `feature-sketch-0` to `feature-sketch-49`.
 */
const sketches = Array.from({ length: 50 }, (_, index): FeatureRecord => ({
  id: `feature-sketch-${index}`,
  name: `Sketch ${index}`,
  kind: "sketch",
  suppressed: false,
  plane: { kind: "plane", plane: "XY", offset: 0 },
  ...addRectangle(EMPTY_SKETCH, [0, 0], [10, 20], {}).sketch,
}));

test("an evaluation arrives although its worker dies on the way", { timeout: 60_000 }, async () => {
  const workers: Worker[] = [];
  const kernel = new WorkerKernelAdapter(() => {
    const worker = new Worker(new URL("kernel.worker.ts", import.meta.url), { type: "module" });
    workers.push(worker);
    return worker;
  });
  const notices: (string | undefined)[] = [];
  kernel.onStatus(({ notice }) => notices.push(notice));
  kernel.onActivity((activity) => {
    const [worker] = workers;
    // Waits for the first sign of progress, so that the job is really under way, and spares the
    // replacement: once there are two workers, nothing more is killed.
    if (!activity?.progress || !worker || workers.length > 1) return;
    // `terminate` fires no event on the worker, so the error has to be dispatched by hand for the
    // client to notice.
    worker.terminate();
    // So the browser tells of a worker that ran out of memory.
    worker.dispatchEvent(new ErrorEvent("error", { message: "out of memory", cancelable: true }));
  });

  const outcome = await kernel.evaluate({ channel: "document", revision: 1, features: sketches }).outcome;
  kernel.dispose();
  expect(outcome).toMatchObject({
    kind: "done",
    revision: 1,
    result: { sketches: { length: 50 }, errors: NO_ENTRIES },
  });
  // The first worker and one replacement; a third would mean that the restarted one was lost too.
  expect(workers).toHaveLength(2);
  // The last status has to carry the notice still, since statuses without one are collected as
  // undefined.
  expect(notices.at(-1)).toContain("stopped unexpectedly (out of memory) and was restarted");
});
