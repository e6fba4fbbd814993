/*
 * Serves kernel sessions to `WorkerKernelAdapter` in the test's own thread, to see what becomes of
 * steps that crash the kernel or never end. `open` puts the adapter over `WorkerNearby` objects,
 * and its `evaluate` boils an outcome down to the top of each body, the errors by step and the
 * number of workers started so far. A rise in that number shows that the kernel was restarted.
 * `letTimePass` has to come before `open`, so that timers set from then on are fake.
 */
import { expect, it, onTestFinished, vi } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { serveKernel } from "#kernel/session/serve-kernel.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { boxStep, editStep } from "#test/support/kernel/plain-steps.ts";
import { NO_ENTRIES } from "#test/support/values/no-entries.ts";

import { WorkerKernelAdapter } from "./worker-kernel-adapter.ts";

/** All of a worker but its thread. */
class WorkerNearby extends EventTarget {
  /** It falls silent as soon as it announces this limit, in seconds. */
  sticksAt = NaN;
  /**
   * Once true it stays true: this worker never speaks again, and only another one can go on.
   */
  #isStuck = false;
  readonly postMessage = serveKernel(
    async (report) => {
      const session = await openKernelSession();
      report({ status: "ready", message: "CAD kernel ready", progress: 1, loadMs: 0 });
      return session;
    },
    (data) => {
      // The flag is looked at before it is set, so the announcement of the limit itself still gets
      // out. The microtask lets the sender's code finish before it gets the answer, as with a real
      // thread.
      if (!this.#isStuck) queueMicrotask(() => this.dispatchEvent(new MessageEvent("message", { data })));
      this.#isStuck ||= data.type === "stepLimit" && data.limit?.limitMs === 1000 * this.sticksAt;
    },
  );

  /**
   * There is no thread to end; the silence comes from `#isStuck` alone.
   */
  terminate(): void {}
}

/**
 * Only the first worker gets `sticksAt`, so the one that replaces it can finish the work. With NaN
 * no limit ever matches, as NaN equals nothing, and no worker gets stuck.
 */
function open({ sticksAt = NaN } = {}) {
  const workers: WorkerNearby[] = [];
  const kernel = new WorkerKernelAdapter(() => {
    const worker = new WorkerNearby();
    if (workers.length === 0) worker.sticksAt = sticksAt;
    workers.push(worker);
    return worker;
  });
  const evaluate = async (features: readonly FeatureRecord[], channel: "document" | "preview" = "document") => {
    const outcome = await kernel.evaluate({ channel, revision: 1, features }).outcome;
    if (outcome.kind !== "done") return outcome;
    const { bodies, errors } = outcome.result;
    return { heights: bodies.map(({ max }) => max[2]), errors, workers: workers.length };
  };
  return { kernel, evaluate };
}

const CRASHED = "The CAD kernel crashed in this step (unreachable); try other values or references";

// The count of workers tells whether the step was tried: it stays at 2 while only `b` changes, and
// becomes 3 when `a` grows to 8. Back at height 7 the crash is still remembered, even under
// another name for the step. With other values the step runs and succeeds in the third worker.
it("fails only the step that crashes the library, and tries it again when what it builds on has changed", async () => {
  const { evaluate } = open();
  const [base, trap] = [boxStep("a", 7), editStep("x", "a", "trap")];
  const errors = { x: CRASHED };
  expect(await evaluate([base, trap, boxStep("b", 12)])).toEqual({ heights: [7, 12], errors, workers: 2 });
  expect(await evaluate([base, trap, boxStep("b", 13)])).toEqual({ heights: [7, 13], errors, workers: 2 });
  expect(await evaluate([boxStep("a", 8), trap])).toEqual({ heights: [8], errors, workers: 3 });
  expect(await evaluate([base, { ...trap, name: "Renamed" }])).toEqual({ heights: [7], errors, workers: 3 });
  expect(await evaluate([base, editStep("x", "a", "taller")])).toEqual({ heights: [99], errors: {}, workers: 3 });
});

// Five crashes use up five workers, and the sixth finishes the list.
it("does not give the kernel up over many such steps", async () => {
  const ids = ["v", "w", "x", "y", "z"];
  expect(await open().evaluate([boxStep("a", 4), ...ids.map((id) => editStep(id, "a", "trap"))])).toEqual({
    heights: [4],
    errors: Object.fromEntries(ids.map((id) => [id, CRASHED])),
    workers: 6,
  });
});

it("names the step to an export that meets it first", async () => {
  const steps = [boxStep("a"), editStep("x", "a", "trap")];
  const meshes = open().kernel.exportMesh(steps, { tolerance: 0.1, angularTolerance: 0.3 });
  await expect(meshes).rejects.toThrow(`Cannot export: "Edit x" fails: ${CRASHED}`);
});

/**
 * If `x` succeeds, the tops are 99 and 12. If it is stopped, the body of `a` stays as it was, at
 * 7, and `b` is built all the same.
 */
const LIMITED = [boxStep("a", 7), editStep("x", "a", "limited"), boxStep("b", 12)];

/**
 * Turns ten seconds of fake time into about ten real milliseconds, so that a limit of 240 s is
 * over after some 24 ticks. `setInterval` isn't among the faked functions, or the clock would wait
 * for itself.
 */
function letTimePass(isStuck: boolean): void {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  // Only a worker that is stuck needs the time to pass.
  const clock = setInterval(() => isStuck && vi.advanceTimersByTime(10_000), 10);
  onTestFinished(() => clearInterval(clock));
}

// Each `sticksAt` picks the announced limit, in seconds, after which the first worker falls
// silent. The same number must come back in the error. In the third case the stuck step is itself
// the box `x`, so no body of it is left.
it.each([
  { where: "in itself", steps: LIMITED, sticksAt: 1, heights: [7, 12] },
  { where: "as its body is shown", steps: LIMITED, sticksAt: 90, heights: [7, 12] },
  { where: "without a limit of its own", steps: [boxStep("x"), boxStep("b", 12)], sticksAt: 240, heights: [12] },
  { where: "nowhere", steps: LIMITED, sticksAt: NaN, heights: [99, 12] },
])("stops a step only if it gets stuck: $where", async ({ steps, sticksAt, heights }) => {
  const isStuck = sticksAt > 0;
  letTimePass(isStuck);
  const { evaluate } = open({ sticksAt });
  const error = `This step was stopped after ${sticksAt} s; try other values or references`;
  expect(await evaluate(steps)).toEqual({ heights, errors: isStuck ? { x: error } : {}, workers: isStuck ? 2 : 1 });
});

// The second evaluation shows that the failure is remembered across channels and when a step is
// added: the new worker could do `x`, yet the error stays. Only after the list in `between` was
// evaluated does `x` run again and reach 99.
it.each([
  { failure: "got stuck", sticksAt: 1, once: "another value was tried", between: [boxStep("a", 7)] },
  { failure: "got stuck", sticksAt: 1, once: "the same is tried once more", between: LIMITED },
  { failure: "was late", sticksAt: NaN, once: "another value was tried", between: [boxStep("a", 7)] },
])("gives a step that $failure another chance when $once", async ({ sticksAt, between }) => {
  letTimePass(sticksAt > 0);
  // Until it is given another implementation, the spy passes calls on to the real clock.
  const clock = vi.spyOn(performance, "now");
  // Each look at it finds that minutes have passed.
  if (!sticksAt) clock.mockImplementation(() => 1e6 * clock.mock.calls.length);
  const { evaluate } = open({ sticksAt });
  const errors = { x: "This step was stopped after 1 s; try other values or references" };
  expect(await evaluate(LIMITED, "preview")).toMatchObject({ heights: [7, 12], errors });
  // From here on time is normal, so an error in the next evaluation can only be a remembered one.
  clock.mockRestore();
  expect(await evaluate([...LIMITED, boxStep("c", 3)])).toMatchObject({ heights: [7, 12, 3], errors });
  await evaluate(between);
  expect(await evaluate(LIMITED, "preview")).toMatchObject({ heights: [99, 12], errors: NO_ENTRIES });
});

// The first worker falls silent at the limit of 120 s, which rejects the fine mesh; the coarse one
// then comes from its successor.
it("says which body can't be meshed as finely as a file wants it, and meshes it coarser", async () => {
  letTimePass(true);
  const { kernel } = open({ sticksAt: 120 });
  const steps = [boxStep("a", 7)];
  const mesh = (tolerance: number) => kernel.exportMesh(steps, { tolerance, angularTolerance: 0.1 });
  const problem = 'Cannot mesh "Box a" that finely within 120 s; choose a coarser resolution';
  await expect(mesh(0.005)).rejects.toThrow(problem);
  expect(await mesh(0.1)).toHaveLength(1);
});
