/*
 * Runs the job runner with a real worker, to show that it notices both a thrown error and a silent
 * end.
 */
import { expect, it } from "vitest";

import type { JobMessage } from "./job-messages.ts";
import { WorkerJobRunner } from "./worker-job-runner.ts";

it("fails the job of a worker that throws or ends without a word, and starts another", async () => {
  const runner = new WorkerJobRunner<JobMessage, string>({
    createWorker: () => new Worker(new URL("./mortal.worker.ts", import.meta.url), { type: "module" }),
    decode: ({ type }) => ({ kind: "done", value: type }),
    cancelled: () => new Error("cancelled"),
    crashMessage: "The worker failed",
  });
  const ask = (type: string): Promise<string> =>
    runner.start(
      (jobId) => ({ type, jobId }),
      () => "here",
    ).promise;
  expect(await ask("work")).toBe("work");
  await expect(ask("throw")).rejects.toThrow(/^The worker failed$/u);
  // Closing itself raises no error event; the runner learns of it when the worker's lock is
  // released.
  await expect(ask("vanish")).rejects.toThrow(/^The worker failed$/u);
  // Needs a new worker, as the last one has ended.
  expect(await ask("work")).toBe("work");
});
