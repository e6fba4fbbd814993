/*
 * Drives the job runner with fake workers whose replies and errors are dispatched by hand, so a
 * test decides the order of events. `setUp` hands out the list of workers made so far, and each
 * new runner numbers its jobs from 1, which is why the replies carry the ids 1, 2 and 3. The last
 * two tests cover the progress sender and the copying of large arrays.
 */
import { expect, it, vi } from "vitest";

import { progressSender, type JobMessage } from "./job-messages.ts";
import { withOwnArrays } from "./with-own-arrays.ts";
import { WorkerJobRunner, type JobEvent } from "./worker-job-runner.ts";

type Reply = JobMessage & { readonly event: JobEvent<string> };

class FakeWorker extends EventTarget {
  readonly postMessage = vi.fn<() => void>();
  readonly terminate = vi.fn<() => void>();

  reply(jobId: number, event: JobEvent<string>): void {
    this.dispatchEvent(new MessageEvent("message", { data: { type: "any", jobId, event } }));
  }
}

function setUp(hasWorkers: boolean) {
  const workers: FakeWorker[] = [];
  // `push` returns the new length, so one less is the index of the worker just added.
  const createWorker = (): FakeWorker => workers[workers.push(new FakeWorker()) - 1] ?? new FakeWorker();
  const runner = new WorkerJobRunner<Reply, string>({
    createWorker: hasWorkers ? createWorker : undefined,
    decode: ({ event }) => event,
    cancelled: () => new Error("cancelled"),
    crashMessage: "crashed",
  });
  const onProgress = vi.fn<(fraction: number, label: string) => void>();
  const start = (run = (): string => "here") => runner.start((jobId) => ({ type: "work", jobId }), run, onProgress);
  return { runner, workers, start, onProgress };
}

it("keeps its worker from job to job, but ends it to cancel one", async () => {
  const { runner, workers, start, onProgress } = setUp(true);
  const first = start();
  workers[0]?.reply(1, { kind: "progress", fraction: 0.5 });
  workers[0]?.reply(1, { kind: "done", value: "one" });
  expect([await first.promise, onProgress.mock.calls, runner.busy]).toEqual(["one", [[0.5, ""]], false]);

  const second = start();
  // Starting the third job cancels the second, which ends worker 0 and creates worker 1.
  const third = start();
  await expect(second.promise).rejects.toThrow("cancelled");
  // All three late events must leave the third job alone: the handle and the reply belong to job
  // 2, and the error comes from a worker already dropped.
  second.cancel();
  workers[0]?.reply(2, { kind: "done", value: "late" });
  workers[0]?.dispatchEvent(new Event("error"));
  workers[1]?.reply(3, { kind: "done", value: "three" });
  expect(await third.promise).toBe("three");
  expect(workers.map(({ terminate }) => terminate.mock.calls.length)).toEqual([1, 0]);
});

it("fails the job of a worker that dies, and starts another", async () => {
  const { runner, workers, start } = setUp(true);
  const { promise } = start();
  workers[0]?.dispatchEvent(new Event("error"));
  await expect(promise).rejects.toThrow("crashed");
  const next = start();
  runner.dispose();
  await expect(next.promise).rejects.toThrow("cancelled");
  expect(workers).toHaveLength(2);
});

it("without workers, never begins a job that was cancelled in time", async () => {
  const { start } = setUp(false);
  const run = vi.fn<() => string>();
  // Without a worker a job begins from a timer, so the second start replaces the first before its
  // `run` is called.
  const [dropped, kept] = [start(run), start()];
  await expect(dropped.promise).rejects.toThrow("cancelled");
  expect([await kept.promise, run.mock.calls]).toEqual(["here", []]);
});

it("sends the first progress and the end, but not all between", () => {
  // The clock stands still at 0: 0.1 is sent as the first, 0.2 is held back after 0 ms, and 1 goes
  // out regardless of time.
  const now = vi.spyOn(performance, "now").mockReturnValue(0);
  const sent: number[] = [];
  const send = progressSender(1, ({ fraction }) => sent.push(fraction));
  for (const fraction of [0.1, 0.2, 1]) send(fraction);
  now.mockRestore();
  expect(sent).toEqual([0.1, 1]);
});

it("hands large arrays over as copies, so that they stay here too", () => {
  // 20,000 numbers of 4 bytes make 80,000, above the limit of 65,536, so `positions` is copied;
  // the 8 bytes of `few` are not.
  const mesh = { positions: new Float32Array(20_000).fill(1), few: Uint32Array.of(1, 2) };
  const bytes = new Uint32Array(20_000);
  const request = { bodies: [{ name: "a", mesh, size: [1, 2] }], bytes, since: new Date(0) };
  const [message, transfer] = withOwnArrays(request, [bytes.buffer]);
  // Transferring detaches the buffers: `bytes`, handed over itself, drops to length 0, while
  // `positions` keeps its 20,000 because its copy went.
  const received = structuredClone(message, { transfer });
  expect([mesh.positions.length, mesh.few.length, bytes.length]).toEqual([20_000, 2, 0]);
  expect(received).toEqual({ ...request, bytes: new Uint32Array(20_000) });
});
