/*
 * Runs the real kernel worker in a browser, without the client that normally stands before it. A
 * plate with a hole is evaluated twice in the same worker, the second time with a deeper hole, to
 * check the loading statuses, the volumes and the reuse of unchanged features.
 */
import { expect, test } from "vitest";

import { FeatureSender } from "#kernel/protocol/feature-transport.ts";
import type { KernelRequest, KernelResponse } from "#kernel/protocol/messages.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

const outline = sketchStep("outline", rectangle([0, 0], 20, 10));
const disc = sketchStep("disc", circles([10, 5, 2]));
/**
 * The outline of 20 by 10, raised by 3, gives a volume of 600.
 */
const plate = extrudeStep("plate", "outline", { distance: 3 });
/**
 * The disc has a radius of 2, so a cut of depth 1 takes away 4π and one of depth 3, right through
 * the plate, takes 12π.
 */
const hole = (distance: number) =>
  extrudeStep("hole", "disc", { distance, operation: "cut", targetBodyId: "body:plate" });

/** Starts the real worker and collects what it says until a job is answered. */
function startWorker() {
  const worker = new Worker(new URL("kernel.worker.ts", import.meta.url), { type: "module" });
  const sender = new FeatureSender();
  const messages: KernelResponse[] = [];
  const ask = (request: KernelRequest) =>
    new Promise<KernelResponse>((resolve, reject) => {
      // A worker that fails to load rejects the request at once instead of leaving it to the
      // test's timeout.
      worker.addEventListener("error", reject);
      worker.addEventListener("message", ({ data }: MessageEvent<KernelResponse>) => {
        messages.push(data);
        // Progress carries the job's id as well, and would otherwise pass for the answer. Statuses
        // have no job and are just collected.
        if ("jobId" in data && data.type !== "progress" && data.jobId === request.jobId) resolve(data);
      });
      worker.postMessage(sender.encode(request));
    });
  return { worker, messages, ask };
}

test("the worker loads the kernel and evaluates a history", { timeout: 60_000 }, async () => {
  const { worker, messages, ask } = startWorker();
  const first = await ask({ type: "evaluate", jobId: 1, features: [outline, plate, disc, hole(1)] });
  // Sent after the first answer, so that the worker has results to reuse.
  const deeper = await ask({ type: "evaluate", jobId: 2, features: [outline, plate, disc, hole(3)] });
  worker.terminate();

  // Taken from the whole conversation: loading comes first, and "ready" has to be the last status
  // even after both jobs.
  const statuses = messages.flatMap((message) => (message.type === "status" ? [message.status] : []));
  expect(statuses[0]).toMatchObject({ status: "loading", message: "Loading CAD kernel…", progress: 0 });
  expect(statuses.at(-2)).toMatchObject({ status: "loading", message: "Starting CAD kernel…", progress: 0.85 });
  expect(statuses.at(-1)).toMatchObject({ status: "ready", progress: 1, capabilities: { stepRead: true } });
  expect(first).toMatchObject({
    type: "result",
    result: { errors: NO_ENTRIES, bodies: [{ volume: expect.closeTo(600 - 4 * Math.PI), valid: true }] },
  });
  // Only the hole differs from the first job: outline, plate and disc are the 3 reused features,
  // the hole the 1 evaluated.
  expect(deeper).toMatchObject({
    type: "result",
    result: {
      bodies: [{ volume: expect.closeTo(600 - 12 * Math.PI) }],
      stats: { reusedFeatures: 3, evaluatedFeatures: 1 },
    },
  });
});
