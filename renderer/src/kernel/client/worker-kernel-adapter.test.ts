/*
 * Drives WorkerKernelAdapter from both ends: a test asks the kernel for work, then plays the
 * worker's messages by hand and looks at what was posted, how the promises ended and how many
 * workers were made. Messages are dispatched synchronously while outcomes arrive through promises,
 * so many steps need a settle or an await before the next check. Job numbers in the tests count
 * from 1 in the order of asking, across channels and queries, and a job keeps its number when
 * another worker takes it over. Changing the order of calls therefore changes the literal numbers
 * further down.
 */
import { afterEach, describe, expect, it, onTestFinished, vi } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { KernelStatus } from "#kernel/library/kernel-status.ts";
import { FeatureReceiver, type SentRequest } from "#kernel/protocol/feature-transport.ts";
import type { KernelRequest, KernelResponse } from "#kernel/protocol/messages.ts";
import { ResultSender } from "#kernel/protocol/result-transport.ts";

import type { EvaluationHandle, EvaluationRequest, KernelChannel, KernelQuery } from "./kernel-client.ts";
import { WorkerKernelAdapter } from "./worker-kernel-adapter.ts";
import type { SupervisorOptions } from "./worker-supervisor.ts";

/** A worker whose answers the test gives; messages are cloned and packed as on the real way. */
class ScriptedWorker extends EventTarget {
  /**
   * Holds what reached this one worker, in order of posting. A replacement starts with an empty
   * list, so whatever appears there was sent anew.
   */
  readonly requests: KernelRequest[] = [];
  isStopped = false;
  /**
   * Counterparts of the FeatureSender and ResultReceiver in WorkerConnection. They belong to one
   * worker, so a new worker starts with fresh ones, just as a new connection does.
   */
  readonly #features = new FeatureReceiver();
  readonly #results = new ResultSender();

  /**
   * Cloning before decoding cuts the tie to the caller's objects, so a request is compared as it
   * arrived and not by shared identity.
   */
  postMessage(request: SentRequest): void {
    this.requests.push(this.#features.decode(structuredClone(request)));
  }

  /**
   * Sets the flag and nothing else: a stopped worker can still dispatch messages. One test relies
   * on that to show that a closed connection ignores them.
   */
  terminate(): void {
    this.isStopped = true;
  }

  /**
   * The listeners have run by the time this returns, but reactions to promises that they settled
   * have not; those need an await first.
   */
  say(response: KernelResponse): void {
    this.dispatchEvent(new MessageEvent("message", { data: structuredClone(response) }));
  }

  report(status: KernelStatus["status"], message = "CAD kernel ready"): void {
    this.say({ type: "status", status: { status, message, progress: null, loadMs: null } });
  }

  /** Answers the evaluation that was asked for last, or the one with that number. */
  finish(result: Partial<EvaluationResult> = {}, jobId = this.requests.at(-1)?.jobId ?? 0): void {
    // The partial result is laid over EMPTY_EVALUATION, so a test names just the fields it cares
    // about. Without a number the last posted request is answered, which is wrong as soon as a
    // query was posted after the evaluation; such tests pass the number.
    this.say({ type: "result", jobId, result: this.#results.encode({ ...EMPTY_EVALUATION, ...result }) });
  }

  /**
   * The event is cancelable because the connection calls preventDefault on it. It carries no job
   * number, unlike a "fatal" message, and with an empty text the connection falls back to its own
   * wording.
   */
  fail(message: string): void {
    this.dispatchEvent(Object.assign(new Event("error", { cancelable: true }), { message }));
  }
}

/**
 * Makes a new object at each call, so two steps with the same id are equal in content without
 * being the same object.
 */
const step = (id: string): FeatureRecord => ({ id, name: id, kind: "test", suppressed: false });

/**
 * The fields come last and so can replace the default single step "a" or add a commitCheck.
 */
const request = (channel: KernelChannel, revision: number, fields: Partial<EvaluationRequest> = {}) => ({
  channel,
  revision,
  features: [step("a")],
  ...fields,
});

/**
 * The factory keeps each worker that it makes, so the length of the list tells how often the
 * kernel has started one: 1 means no restart, 2 means one.
 */
function open(options?: SupervisorOptions) {
  const workers: ScriptedWorker[] = [];
  const kernel = new WorkerKernelAdapter(() => {
    const worker = new ScriptedWorker();
    workers.push(worker);
    return worker;
  }, options);
  // Looks up the newest worker at each call, so the same expression means the successor after a
  // restart. Whoever needs the former one has to keep it, or its requests, beforehand.
  const worker = (): ScriptedWorker => workers.at(-1) ?? new ScriptedWorker();
  const statuses: string[] = [];
  // An absent notice is dropped before joining, so "loading | Restarting CAD kernel…" with nothing
  // after it proves that the user was told of no trouble.
  kernel.onStatus(({ status, message, notice }) =>
    statuses.push([status, message, notice].filter(Boolean).join(" | ")),
  );
  return { kernel, workers, worker, statuses };
}

/** Lets everything happen that is due. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

/**
 * Evaluations that fail or are cancelled still resolve, with a kind that says so, hence no catch
 * here. The order is that of the handles, not that in which they ended.
 */
const outcomesOf = (handles: readonly EvaluationHandle[]) => Promise.all(handles.map(({ outcome }) => outcome));

/**
 * Attaches its handler at once, so a rejection that comes before the test awaits it does not count
 * as unhandled. A promise that is fulfilled passes its value through, which then fails the
 * comparison with the expected text.
 */
const messageOf = (failing: Promise<unknown>) => failing.catch(({ message }: Error) => message);

const body = (bodyId: string) => ({ kind: "body", bodyId }) as const;

const GIB = 1024 ** 3;
/**
 * Only the heap size differs from an empty evaluation; it is in bytes, so callers multiply by GIB.
 */
const stats = (heapBytes: number) => ({ stats: { ...EMPTY_EVALUATION.stats, heapBytes } });

/**
 * Steps before the named one are done: progressAt(1, "slow") says that one of two is finished and
 * "slow" is being computed.
 */
const progressAt = (done: number, id: string) =>
  ({ phase: "model", done, total: 2, featureId: id, featureName: id }) as const;

const limit = (limitMs: number) => ({ hash: "slow", limitMs, silenceMs: limitMs, advice: "" });

const notice = (reason: string) =>
  `The CAD kernel stopped unexpectedly (${reason}) and was restarted. Your document is unchanged.`;

describe("evaluations", () => {
  // Preview 2 goes first when the worker gets ready, ahead of background 1. While it runs, preview
  // 4 supersedes preview 3, which ends without ever being posted, and document 5 passes both
  // remaining ones. The ends therefore come as 3, 2, 5, 4, 1.
  it("run one at a time, the document's first and only the newest of each channel", async () => {
    const { kernel, worker } = open();
    const ended: string[] = [];
    const ask = (channel: KernelChannel, revision: number) =>
      void kernel.evaluate(request(channel, revision)).outcome.then(({ kind }) => ended.push(`${revision} ${kind}`));
    ask("background", 1);
    ask("preview", 2);
    // Work asked for before the worker is ready is held back, not posted.
    expect(worker().requests).toEqual([]);
    worker().report("ready");
    ask("preview", 3);
    ask("preview", 4);
    ask("document", 5);
    // The length is checked before each answer: a count that ran ahead would mean that an
    // evaluation was posted while another was still at work.
    for (const count of [1, 2, 3, 4]) {
      expect(worker().requests).toHaveLength(count);
      worker().finish();
      // oxlint-disable-next-line no-await-in-loop -- each starts when the one before has ended
      await settle();
    }
    expect(ended).toEqual(["3 superseded", "2 done", "5 done", "4 done", "1 done"]);
  });

  it("report how far they are", async () => {
    const { kernel, worker } = open();
    const seen: unknown[] = [];
    // Null stands for no activity and is kept as it is, so the list shows both the idle start and
    // the return to idle after the result.
    kernel.onActivity((activity) => seen.push(activity && [activity.channel, activity.revision, activity.progress]));
    worker().report("ready");
    kernel.evaluate(request("document", 7));
    const progress = { phase: "model", done: 1, total: 2, featureId: "a", featureName: "A" } as const;
    worker().say({ type: "progress", jobId: 1, progress });
    worker().finish();
    await settle();
    expect(seen).toEqual([null, ["document", 7, null], ["document", 7, progress], null]);
  });

  // Cancelling settles the caller's outcome but doesn't interrupt the worker. The first finish
  // answers the cancelled evaluation and merely frees the worker; the second one answers revision
  // 3. The waiting preview is never posted.
  it("that are cancelled end at once, but the kernel is busy until they are through", async () => {
    const { kernel, worker, workers } = open();
    worker().report("ready");
    const [running, waiting, next] = [
      kernel.evaluate(request("document", 1)),
      kernel.evaluate(request("preview", 2)),
      kernel.evaluate(request("background", 3)),
    ];
    for (const { id } of [waiting, running]) kernel.cancel(id);
    expect(await outcomesOf([running, waiting])).toMatchObject([{ kind: "cancelled" }, { kind: "cancelled" }]);
    expect(worker().requests).toHaveLength(1);
    worker().finish();
    await settle();
    worker().finish();
    expect(await next.outcome).toMatchObject({ kind: "done", revision: 3 });
    expect(workers).toHaveLength(1);
  });

  // A hard cancel stops the worker right away instead of waiting for the evaluation to end. The
  // export had been asked of the old worker and must survive, so it is posted again under its
  // number 2, behind the evaluation that was waiting.
  it("are stopped by a new worker, which takes over the exports", async () => {
    const { kernel, worker, workers, statuses } = open();
    worker().report("ready");
    const running = kernel.evaluate(request("preview", 1));
    const file = kernel.exportStep([step("a")]);
    const next = kernel.evaluate(request("preview", 2));
    kernel.cancel(running.id, { hard: true });
    expect(await running.outcome).toMatchObject({ kind: "cancelled" });
    expect([workers.map(({ isStopped }) => isStopped), statuses.at(-1)]).toEqual([
      [true, false],
      "loading | Restarting CAD kernel…",
    ]);
    worker().report("ready");
    expect(worker().requests.map(({ type, jobId }) => [type, jobId])).toEqual([
      ["evaluate", 3],
      ["exportStep", 2],
    ]);
    worker().say({ type: "exportResult", jobId: 2, bytes: new Uint8Array([5]).buffer });
    // The number is needed, since the last request posted is the export.
    worker().finish({}, 3);
    expect([await file, (await next.outcome).kind]).toEqual([new Uint8Array([5]), "done"]);
  });

  // In the rows with othersTake the other step ran for 18 s. The slow one has had 10 s before the
  // new request, plus the seconds of the row: 15 s leaves the worker alone, 25 s has it stopped. A
  // change that keeps the slow step doesn't stop it, as the new evaluation needs that step too.
  it.each([
    { after: "an undo", limitMs: 20_000, seconds: 5, isStopped: true },
    { after: "a change of a later step", limitMs: 20_000, seconds: 5, isStopped: false },
    { after: "an undo", limitMs: 240_000, seconds: 1, isStopped: true },
    { after: "an undo", limitMs: 240_000, seconds: 5, isStopped: false, othersTake: 18 },
    { after: "an undo", limitMs: 240_000, seconds: 15, isStopped: true, othersTake: 18 },
    { after: "opening another project", limitMs: 240_000, seconds: 5, isStopped: true },
  ])("leave a step of $limitMs ms $seconds s after $after: $isStopped", async (example) => {
    const { after, limitMs, seconds, isStopped, othersTake = 0 } = example;
    vi.useFakeTimers();
    // Registered before anything can fail, so that real timers come back even when an expectation
    // throws.
    onTestFinished(() => void vi.useRealTimers());
    const { kernel, worker, workers } = open();
    worker().report("ready");
    const [first, added] = [step("a"), step("b")];
    const features = [first, step("slow")];
    const slow = kernel.evaluate(request("document", 1, { features }));
    worker().say({ type: "progress", jobId: 1, progress: progressAt(0, "a") });
    // This time passes between the two progress reports, and so is counted for step "a" and not
    // for the slow one.
    await vi.advanceTimersByTimeAsync(1000 * othersTake);
    const progress = progressAt(1, "slow");
    worker().say({ type: "progress", jobId: 1, progress });
    worker().say({ type: "stepLimit", limit: limit(limitMs) });
    kernel.cancel(slow.id);
    // Cancelling alone, with nothing new asked for, costs no worker even after 10 s.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(workers).toHaveLength(1);

    // The lookup finds nothing for "an undo", which then falls back to a list without the slow
    // step. The change of a later step keeps the first two steps and adds a third.
    const next = {
      "a change of a later step": [...features, added],
      "opening another project": [added],
    }[after] ?? [first, added];
    kernel.evaluate(request("document", 2, { features: next }));
    // However quickly it goes on.
    for (let second = 0; second < seconds; second++) {
      // oxlint-disable-next-line no-await-in-loop -- time passes
      await vi.advanceTimersByTimeAsync(1000);
      // Here the worker shows signs of life each second and is stopped all the same; in the other
      // rows it stays silent.
      if (after === "opening another project") worker().say({ type: "progress", jobId: 1, progress });
    }
    worker().report("ready");
    // When the worker is kept, its last request is still the first evaluation: the new one waits
    // and has not been posted.
    expect([workers.length, worker().requests.at(-1)]).toMatchObject(
      isStopped ? [2, { features: next }] : [1, { features }],
    );
  });

  // Both results hold the same body with mesh "m1". The first answers a cancelled evaluation, yet
  // has to be decoded, because the sender and receiver of results keep state between them and the
  // second result builds on it.
  it("get their meshes back, also from a result that nobody waited for", async () => {
    const { kernel, worker } = open();
    const mesh = {
      positions: new Float32Array([1, 2, 3]),
      normals: new Float32Array(3),
      indices: new Uint32Array(3),
      triangleFaces: new Uint32Array(1),
    };
    const bodies: readonly ResultBody[] = [
      {
        id: "b",
        name: "B",
        color: "",
        createdBy: "a",
        meshId: "m1",
        min: [0, 0, 0],
        max: [0, 0, 0],
        volume: 1,
        valid: true,
        mesh,
        faces: [],
        edges: [],
      },
    ];
    worker().report("ready");
    const cancelled = kernel.evaluate(request("document", 1));
    const next = kernel.evaluate(request("document", 2));
    kernel.cancel(cancelled.id);
    worker().finish({ bodies });
    await settle();
    worker().finish({ bodies });
    expect(await next.outcome).toMatchObject({ kind: "done", result: { bodies: [{ id: "b", mesh }] } });
  });
});

describe("a worker that crashes", () => {
  // An error event names no job, so both the evaluation and the query bear the blame. After the
  // first crash both are posted again, after the second both fail, each with its own wording.
  it("is replaced, and the next one does its work; two crashes are too many for a job", async () => {
    const { kernel, worker, workers, statuses } = open();
    worker().report("ready");
    const evaluation = kernel.evaluate(request("document", 1));
    const query = kernel.measureDistance([], body("a"), body("b"));
    const outcome = messageOf(query);
    // Keeps the first worker's list, as worker() will mean another one after the crash. The later
    // comparison shows that the jobs come back in the same order with the same numbers.
    const asked = worker().requests;
    worker().fail("");
    expect(worker().requests).toEqual([]);
    worker().report("ready");
    expect(worker().requests).toEqual(asked);
    expect(statuses.slice(-2)).toEqual([
      `loading | Restarting CAD kernel… | ${notice("the kernel worker failed")}`,
      `ready | CAD kernel ready | ${notice("the kernel worker failed")}`,
    ]);
    // What a former worker still has to say counts for nothing.
    workers[0]?.finish({}, 1);
    worker().fail("out of memory");
    expect([await evaluation.outcome, await outcome]).toEqual([
      {
        kind: "failed",
        revision: 1,
        message: "The CAD kernel crashed while evaluating this document: out of memory",
      },
      "The CAD kernel stopped during the distance query: out of memory",
    ]);
  });

  // A "fatal" message names job 1, so the export is not blamed although it was posted to both
  // crashed workers. It is answered by the third.
  it("leaves alone the jobs that merely waited behind the one to blame", async () => {
    const { kernel, worker } = open();
    worker().report("ready");
    const evaluation = kernel.evaluate(request("document", 1));
    const file = kernel.exportIges([]);
    for (const _ of [1, 2]) {
      // The two lines speak to different workers: the message makes the kernel start a successor,
      // and the report then comes from that one.
      worker().say({ type: "fatal", jobId: 1, message: "unreachable" });
      worker().report("ready");
    }
    expect(await evaluation.outcome).toMatchObject({ kind: "failed" });
    worker().say({ type: "exportResult", jobId: 2, bytes: new ArrayBuffer(1) });
    expect(await file).toHaveLength(1);
  });

  it("too often is not replaced any more", async () => {
    const { kernel, worker, workers, statuses } = open();
    // Three crashes are each followed by a new worker, which makes four in all. The fourth crash,
    // below, brings none, and the kernel stays in its error status.
    for (const _ of [1, 2, 3]) worker().fail("broken");
    const file = messageOf(kernel.exportStep([]));
    const waiting = kernel.evaluate(request("document", 1));
    worker().fail("broken");
    const message = "The CAD kernel keeps crashing (broken). Save your work and restart the app.";
    expect([statuses.at(-1), workers.length]).toEqual([`error | ${message}`, 4]);
    expect(await file).toBe("The CAD kernel crashed: broken");
    expect(await waiting.outcome).toEqual({ kind: "failed", revision: 1, message });
    // Once the kernel has given up, an evaluation still resolves, as failed, whereas an export
    // rejects. Callers have to handle these two ways apart.
    expect(await kernel.evaluate(request("preview", 2)).outcome).toMatchObject({ kind: "failed", message });
    await expect(kernel.exportStep([])).rejects.toThrow("CAD kernel worker is not running");
  });

  it("and whose successor can't be started fails everything, now and later", async () => {
    const { kernel, worker } = open();
    worker().report("ready");
    const evaluation = kernel.evaluate(request("document", 1));
    const file = kernel.exportStep([]);
    worker().fail("broken");
    const message = "CAD kernel failed to load: HTTP 404";
    // Asked for after the crash, so it waits for the successor and rejects with the reason why
    // that one could not load.
    const ready = kernel.whenReady();
    worker().report("error", message);
    expect(await Promise.all([file, ready, kernel.exportStep([])].map(messageOf))).toEqual([message, message, message]);
    const failed = { kind: "failed", message };
    const outcomes = await outcomesOf([evaluation, kernel.evaluate(request("preview", 2))]);
    expect(outcomes).toMatchObject([failed, failed]);
  });
});

describe("a job that takes too long", () => {
  afterEach(() => vi.useRealTimers());

  // The progress at 1000 ms gives the evaluation new time, so at 1500 ms it is the B-rep query
  // that has run out. The other query is merely caught in the restart and is told to retry, while
  // the evaluation is posted again by itself.
  it("is stopped; the evaluation starts again, other jobs are to be asked again", async () => {
    vi.useFakeTimers();
    const { kernel, worker, statuses } = open({ jobTimeoutMs: 1500 });
    worker().report("ready");
    const evaluation = kernel.evaluate(request("document", 1));
    const jobs = [kernel.brepIndex([], ["a"]), kernel.query("bodies", 1, "counting bodies")].map(messageOf);
    vi.advanceTimersByTime(1000);
    worker().say({
      type: "progress",
      jobId: 1,
      progress: { phase: "model", done: 0, total: 1, featureId: null, featureName: null },
    });
    vi.advanceTimersByTime(500);
    expect(await Promise.all(jobs)).toEqual([
      "The CAD kernel did not finish the B-rep query within 1.5 s; it was stopped and restarted.",
      "The CAD kernel was restarted after another computation ran out of time; retry.",
    ]);
    // The status gives the limit in whole seconds, so 1.5 s reads as 2 s here, while the message
    // of the job keeps the fraction.
    expect(statuses.at(-1)).toContain("stopped a computation that ran longer than 2 s and was restarted");
    worker().report("ready");
    expect(worker().requests).toMatchObject([{ type: "evaluate", jobId: 1 }]);
    // No progress comes this time, and the evaluation fails for good with a code that callers can
    // tell apart from a crash.
    vi.advanceTimersByTime(1500);
    expect(await evaluation.outcome).toMatchObject({
      kind: "failed",
      code: "kernelTimeout",
      message: "The CAD kernel did not finish evaluating the document within 1.5 s; it was stopped and restarted.",
    });
  });
});

describe("a query that nobody waits for any more", () => {
  it.each(["the caller's signal", "the user"])("by %s ends at once, and soon makes room", async (who) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { kernel, worker, workers } = open();
    const atWork: (KernelQuery | null)[] = [];
    kernel.onQuery((query) => atWork.push(query));
    worker().report("ready");
    const controller = new AbortController();
    const options = { tolerance: 0.005, angularTolerance: 0.1 };
    const mesh = messageOf(kernel.exportMesh([step("a")], options, controller.signal));
    const file = kernel.exportStep([step("a")]);
    const evaluation = kernel.evaluate(request("document", 1));
    // The latest entry is the query at work, which is the mesh export, so both ways cancel the
    // same job.
    if (who === "the user") atWork.at(-1)?.cancel();
    else controller.abort();
    expect(await mesh).toBe("The export tessellation was cancelled");

    // The patience is 3000 ms from the moment the query became unwanted: after 2000 ms the worker
    // is still there, after 4000 ms it has been replaced.
    await vi.advanceTimersByTimeAsync(2000);
    expect(workers).toHaveLength(1);
    await vi.advanceTimersByTimeAsync(2000);
    worker().report("ready");
    expect(workers).toHaveLength(2);
    // The cancelled mesh export is not handed to the new worker; the other two jobs are, with the
    // evaluation ahead of the file.
    expect(worker().requests.map(({ type }) => type)).toEqual(["evaluate", "exportStep"]);
    worker().finish({}, 3);
    expect(await evaluation.outcome).toMatchObject({ kind: "done" });
    worker().say({ type: "exportResult", jobId: 2, bytes: new ArrayBuffer(1) });
    expect(await file).toHaveLength(1);
    // Evaluations are not reported as queries. The second undefined therefore spans both the
    // cancelled export and the evaluation after it, as listeners hear of changes only.
    expect(atWork.map((query) => query?.what)).toEqual([
      undefined,
      "the export tessellation",
      undefined,
      "STEP export",
      undefined,
    ]);
  });

  // The patience runs only while the worker is at the unwanted job. The 60 s behind the evaluation
  // don't count; then the export takes 2 s of its 3 s, and its answer clears the timer, so the
  // last 60 s change nothing.
  it("costs no worker when its answer comes soon, or while another is at work", async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { kernel, worker, workers } = open();
    worker().report("ready");
    kernel.evaluate(request("document", 1));
    const controller = new AbortController();
    const index = messageOf(kernel.exportStep([], [], {}, controller.signal));
    controller.abort();
    expect(await index).toBe("STEP export was cancelled");
    await vi.advanceTimersByTimeAsync(60_000);
    worker().finish({}, 1);
    await vi.advanceTimersByTimeAsync(2000);
    worker().say({ type: "exportResult", jobId: 2, bytes: new ArrayBuffer(1) });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(workers).toHaveLength(1);
  });
});

describe("when another project is opened", () => {
  // Time spent before the project was left counts towards the 3000 ms. After 5 s nothing is left
  // and the worker is stopped at once; after 1 s another 2 s remain, of which the test lets just
  // 10 ms pass.
  it.each([
    { work: "evaluation", seconds: 5, isStopped: true },
    { work: "evaluation", seconds: 1, isStopped: false },
    { work: "measurement", seconds: 5, isStopped: true },
    { work: "measurement", seconds: 1, isStopped: false },
  ])("an $work of $seconds s is cancelled, its worker stopped: $isStopped", async ({ work, seconds, isStopped }) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { kernel, worker, workers, statuses } = open();
    worker().report("ready");
    const former =
      work === "evaluation"
        ? kernel.evaluate(request("preview", 1)).outcome.then(({ kind }) => kind)
        : messageOf(kernel.measureDistance([step("a")], body("a"), body("b")));
    await vi.advanceTimersByTimeAsync(1000 * seconds);
    kernel.leaveProject();
    const next = kernel.evaluate(request("document", 2, { features: [step("next")] }));
    await vi.advanceTimersByTimeAsync(10);
    expect(await former).toBe(work === "evaluation" ? "cancelled" : "The distance query was cancelled");
    expect(workers).toHaveLength(isStopped ? 2 : 1);
    if (isStopped) worker().report("ready");
    // Where the worker was kept, the next project's evaluation has been posted although the former
    // job was never answered. The plain finish below thus answers the new one.
    expect(worker().requests.at(-1)).toMatchObject({ type: "evaluate", features: [{ id: "next" }] });
    worker().finish();
    expect(await next.outcome).toMatchObject({ kind: "done", revision: 2 });
    // Nothing went wrong that the user should hear of.
    expect(statuses.join()).not.toContain("was restarted");
  });

  // An export for a file stays wanted when its project is left, so 20 s of work don't cost the
  // worker. After the crash one evaluation is posted and not two: that of the second project is
  // dropped.
  it("files are still written, and a project that was left while the kernel restarted is not computed", async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { kernel, worker, workers } = open();
    worker().report("ready");
    const file = kernel.exportStep([step("a")]);
    await vi.advanceTimersByTimeAsync(10_000);
    kernel.leaveProject();
    kernel.evaluate(request("document", 2, { features: [step("second")] }));
    await vi.advanceTimersByTimeAsync(10_000);
    expect(workers).toHaveLength(1);

    worker().fail("out of memory");
    kernel.leaveProject();
    kernel.evaluate(request("document", 3, { features: [step("third")] }));
    worker().report("ready");
    await vi.advanceTimersByTimeAsync(10);
    expect(
      worker()
        .requests.map(({ type }) => type)
        .toSorted(),
    ).toEqual(["evaluate", "exportStep"]);
    worker().say({ type: "exportResult", jobId: 1, bytes: new ArrayBuffer(1) });
    expect(await file).toHaveLength(1);
  });
});

describe("a worker that has grown too large", () => {
  // The query reports 1.5 GiB while the evaluation is still at work, so the replacement has to
  // wait. It comes after the evaluation, even though that one reports a single byte.
  it("is replaced when it is idle, and the next one gets to know the document", async () => {
    const { kernel, worker, workers, statuses } = open();
    worker().report("ready");
    kernel.evaluate(request("document", 1));
    const measured = kernel.compareBodies([], { pairs: [] });
    worker().say({ type: "queryResult", jobId: 2, value: { pairs: [], ms: 5 }, heapBytes: 1.5 * GIB });
    expect(await measured).toEqual({ pairs: [], ms: 5 });
    await settle();
    expect(workers).toHaveLength(1);
    worker().finish(stats(1), 1);
    await settle();
    expect([workers.length, statuses.at(-1)]).toEqual([2, "loading | Refreshing CAD kernel memory…"]);
    worker().report("ready");
    expect(worker().requests).toMatchObject([{ type: "evaluate", features: [{ id: "a" }] }]);

    // From now on twice of what the document needs is too much.
    worker().finish(stats(0.7 * GIB));
    await settle();
    // The document needed 0.7 GiB on a fresh worker, so the bound is now 1.4 GiB: 1.3 keeps the
    // second worker, 1.5 brings the third.
    for (const [heap, count] of [
      [1.3, 2],
      [1.5, 3],
    ] as const) {
      kernel.evaluate(request("preview", 2));
      worker().finish(stats(heap * GIB));
      // oxlint-disable-next-line no-await-in-loop -- a worker is replaced only between two evaluations
      await settle();
      expect(workers).toHaveLength(count);
    }
  });

  // With nothing known of the document's needs, 1.3 GiB is too much and brings the third worker.
  // That one needs 1.3 GiB for the document itself, which raises the bound to 2.6, so the same
  // size is fine. Leaving the project drops that knowledge, and 1.3 is too much again.
  it("is replaced for what a crashed step or a former project needed", async () => {
    const { kernel, worker, workers } = open();
    const evaluate = async (revision: number) => {
      kernel.evaluate(request("document", revision));
      worker().finish(stats(1.3 * GIB));
      await settle();
      return workers.length;
    };
    worker().report("ready");
    worker().fail("out of memory");
    worker().report("ready");
    expect(await evaluate(1)).toBe(3);
    worker().report("ready");
    worker().finish(stats(1.3 * GIB));
    await settle();
    expect(await evaluate(2)).toBe(3);
    kernel.leaveProject();
    expect(await evaluate(3)).toBe(4);
  });

  it("leaves the next one the document without an edit that failed on trial", async () => {
    const { kernel, worker } = open();
    worker().report("ready");
    kernel.evaluate(request("document", 1));
    worker().finish(stats(0.1 * GIB));
    await settle();
    // Step "b" is on trial through commitCheck and fails, so the fresh worker is given the
    // document as it was, with step "a" alone.
    kernel.evaluate(request("preview", 2, { features: [step("a"), step("b")], commitCheck: ["b"] }));
    worker().finish({ ...stats(1.5 * GIB), errors: { b: "Shell failed" } });
    await settle();
    worker().report("ready");
    expect(worker().requests).toMatchObject([{ type: "evaluate", features: [{ id: "a" }] }]);
  });

  // The preview has no commitCheck, and the new worker is given its features and not the
  // document's empty list. Learning that they need 1.2 GiB lifts the bound to 2.4, so the later
  // 1.3 GiB causes no second replacement.
  it.each([false, true])("is replaced only once for an agent's large model (a query comes first: %s)", async (asks) => {
    const { kernel, worker, workers } = open();
    const features = [step("large")];
    worker().report("ready");
    kernel.evaluate(request("document", 1, { features: [] }));
    worker().finish(stats(0.1 * GIB));
    await settle();
    kernel.evaluate(request("preview", 2, { features }));
    worker().finish(stats(1.2 * GIB));
    await settle();
    if (asks) void kernel.brepIndex(features, []);
    worker().report("ready");
    expect(worker().requests.filter(({ type }) => type === "evaluate")).toMatchObject([{ features }]);
    // The query took number 3, which moves the evaluation to 4. Its heap size of 1.2 GiB arrives
    // before the needs of the model are known and must not trigger a replacement either.
    if (asks) worker().say({ type: "queryResult", jobId: 3, value: [], heapBytes: 1.2 * GIB });
    worker().finish(stats(1.2 * GIB), asks ? 4 : 3);
    await settle();
    kernel.evaluate(request("preview", 3, { features }));
    worker().finish(stats(1.3 * GIB));
    await settle();
    expect(workers).toHaveLength(2);
  });
});

// Evaluations resolve as cancelled, whether running, waiting or asked for after the kernel was
// closed, while the pending export rejects.
it("a closed kernel ends everything", async () => {
  const { kernel, worker } = open();
  worker().report("ready");
  const evaluations = [1, 2].map((revision) => kernel.evaluate(request("document", revision)));
  const file = kernel.exportStep([]);
  kernel.dispose();
  evaluations.push(kernel.evaluate(request("document", 3)));
  const cancelled = { kind: "cancelled" };
  expect(await outcomesOf(evaluations)).toMatchObject([cancelled, cancelled, cancelled]);
  await expect(file).rejects.toThrow("The CAD kernel was closed.");
  expect(worker().isStopped).toBe(true);
});
