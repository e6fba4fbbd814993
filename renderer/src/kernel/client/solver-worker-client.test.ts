/*
 * Tests the bookkeeping of `SolverWorkerClient` without a solver. `SilentWorker` notes what it is
 * sent and never answers by itself; the tests answer in its place through `answer`, which speaks
 * for the newest worker. They name requests by number, relying on the client to count from 1 and
 * to go on counting when a worker is replaced.
 */
import { expect, onTestFinished, test, vi } from "vitest";

import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import type { SolveResult } from "#foundation/sketch-solver/solve-request.ts";
import type { SolverAnswer, SolverMessage } from "#foundation/sketch-solver/worker-messages.ts";

import { SolverWorkerClient } from "./solver-worker-client.ts";

const result = (dof: number): SolveResult => ({
  status: "ok",
  sketch: EMPTY_SKETCH,
  dof,
  conflicting: [],
  redundant: [],
  message: null,
  determined: null,
  ms: 1,
});

class SilentWorker extends EventTarget {
  isStopped = false;
  /**
   * Undefined stands for a request that left its sketch out.
   */
  readonly sketches: (Sketch | undefined)[] = [];
  postMessage({ request }: SolverMessage): void {
    this.sketches.push(request.sketch);
  }
  terminate(): void {
    this.isStopped = true;
  }
}

function openClient() {
  const workers: SilentWorker[] = [];
  const client = new SolverWorkerClient(() => {
    const worker = new SilentWorker();
    workers.push(worker);
    return worker;
  });
  const answer = (data: SolverAnswer): boolean | undefined =>
    workers.at(-1)?.dispatchEvent(new MessageEvent("message", { data }));
  return { client, workers, answer };
}

// The answer with id 9 belongs to no request and must be passed over without harm.
test("matches answers to requests, whatever their order", async () => {
  const { client, workers, answer } = openClient();
  expect(workers).toHaveLength(0);
  const solves = [1, 2, 3].map(() => client.solve({ sketch: EMPTY_SKETCH }));
  answer({ id: 3, result: result(30) });
  answer({ id: 1, result: result(10) });
  answer({ id: 9, result: result(90) });
  answer({ id: 2, error: "no such constraint" });
  expect(await solves[0]).toMatchObject({ dof: 10 });
  expect(await solves[2]).toMatchObject({ dof: 30 });
  await expect(solves[1]).rejects.toThrow("no such constraint");
  expect(workers).toHaveLength(1);
});

/**
 * A plain event with a `message` put on it is enough, as the client reads nothing else from an
 * error.
 */
const fail = (worker: SilentWorker | undefined, message: string): boolean | undefined =>
  worker?.dispatchEvent(Object.assign(new Event("error"), { message }));

// The first case has an empty message, for which the client has to use a text of its own.
test.each<[message: string, stop: (client: SolverWorkerClient, worker: SilentWorker | undefined) => void]>([
  ["Sketch solver worker crashed", (_, worker) => fail(worker, "")],
  ["out of memory", (_, worker) => fail(worker, "out of memory")],
  ["Sketch solver stopped", (client) => client.dispose()],
])("fails open requests with %j and starts anew", async (message, stop) => {
  const { client, workers, answer } = openClient();
  const open = [client.solve({ sketch: EMPTY_SKETCH }), client.solve({ sketch: EMPTY_SKETCH })];
  stop(client, workers[0]);
  for (const outcome of await Promise.allSettled(open)) expect(outcome).toMatchObject({ reason: { message } });

  const next = client.solve({ sketch: EMPTY_SKETCH });
  // The two failed requests had ids 1 and 2, so the first one to the new worker is 3.
  answer({ id: 3, result: result(5) });
  expect(await next).toMatchObject({ dof: 5 });
  expect(workers.map(({ isStopped }) => isStopped)).toEqual([true, false]);
});

test("sends a sketch once for all steps of a drag, and anew to another worker", async () => {
  const { client, workers } = openClient();
  // Equal in content but another object: the client compares by identity, so it is sent in full.
  const other = { ...EMPTY_SKETCH };
  const solves = [EMPTY_SKETCH, EMPTY_SKETCH, other, EMPTY_SKETCH].map((sketch) => client.solve({ sketch }));
  fail(workers[0], "");
  await Promise.allSettled(solves);
  void client.solve({ sketch: EMPTY_SKETCH });
  // The fourth request carries its sketch again because `other` was sent in between. The second
  // worker gets it too, though it was the last one sent: that was to its predecessor.
  expect(workers.map(({ sketches }) => sketches)).toEqual([
    [EMPTY_SKETCH, undefined, other, EMPTY_SKETCH],
    [EMPTY_SKETCH],
  ]);
});

// The limit is 20 s of silence. The answer at 15 s moves the end from 20 s to 35 s, so the worker
// still runs at 30 s and is stopped 5 s later, which fails the second request.
test("gives up on a worker that has fallen silent, but not on one that is only busy", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { client, workers, answer } = openClient();
  const solves = Promise.allSettled([1, 2].map(() => client.solve({ sketch: EMPTY_SKETCH })));
  vi.advanceTimersByTime(15_000);
  answer({ id: 1, result: result(1) });
  vi.advanceTimersByTime(15_000);
  expect(workers[0]?.isStopped).toBe(false);
  vi.advanceTimersByTime(5000);
  expect(await solves).toMatchObject([{ value: { dof: 1 } }, { reason: { message: "Sketch solver did not answer" } }]);
  expect(workers[0]?.isStopped).toBe(true);
});
