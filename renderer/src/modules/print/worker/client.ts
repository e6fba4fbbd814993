/*
 * Runs printability analysis and orientation ranking as jobs, in a web worker once
 * analyzeInWorkers has been called and on this thread before that. Both kinds of work pass through
 * one job runner per client, which sends the request with a job id and gets replies translated by
 * decode. Callers that must not cancel others on the same client go through inTurn.
 */
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { WorkerJobRunner, type JobEvent, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import type { AnalysisOptions, AnalysisProgress } from "../analysis/analyze.ts";
import { toPrintBodyInput } from "../analysis/print-body-input.ts";
import type { PrintReport } from "../analysis/print-report.ts";
import type { OrientationCandidate, OrientationInput } from "../orientation/rank-orientations.ts";
import type { PrintSettings } from "../settings/print-settings.ts";

import type { PrintAnswer, PrintReply, PrintWork } from "./messages.ts";

/**
 * A type of its own lets callers tell a cancelled job from a failed one.
 */
export class PrintJobCancelled extends Error {
  override readonly name = "PrintJobCancelled";

  constructor() {
    super("cancelled");
  }
}

const WORKER_FAILED = "The printability worker failed";
const CANCEL_POLL_MS = 50;

const cancelled = (): Error => new PrintJobCancelled();

/**
 * Errors arrive as message text and are made into an Error again here. What is neither progress
 * nor failure is the answer itself.
 */
function decode(reply: PrintReply): JobEvent<PrintAnswer> {
  if (reply.type === "progress") return { kind: "progress", fraction: reply.fraction, label: reply.label };
  return reply.type === "failed" ? { kind: "failed", error: new Error(reply.message) } : { kind: "done", value: reply };
}

/** One job at a time: a new one cancels the one that runs, unless it is started `inTurn`. */
class PrintabilityClient {
  readonly #jobs: WorkerJobRunner<PrintReply, PrintAnswer>;
  #queue: Promise<unknown> = Promise.resolve();

  constructor(createWorker?: () => JobWorker) {
    this.#jobs = new WorkerJobRunner({ createWorker, decode, cancelled, crashMessage: WORKER_FAILED });
  }

  async analyze(
    bodies: readonly ResultBody[],
    settings: PrintSettings,
    { onProgress, sampleBudget }: AnalysisOptions = {},
  ): Promise<PrintReport> {
    const work = { type: "analyze", bodies: bodies.map(toPrintBodyInput), settings, sampleBudget } as const;
    const answer = await this.#start(work, onProgress);
    // Narrows the answer's type. An orientation in reply to an analysis counts as a worker
    // failure.
    if (answer.type !== "report") throw new Error(WORKER_FAILED);
    return answer.report;
  }

  async orient(input: OrientationInput, thresholdDeg: number): Promise<readonly OrientationCandidate[]> {
    const answer = await this.#start({ type: "orient", input, thresholdDeg });
    if (answer.type !== "orientation") throw new Error(WORKER_FAILED);
    return answer.candidates;
  }

  /** Waits for the jobs that were asked for before it. */
  inTurn<Value>(start: (client: this) => Promise<Value>, isCancelled = (): boolean => false): Promise<Value> {
    const result = this.#queue.then(async () => {
      // Checked when its turn comes, so a job given up while waiting never starts.
      if (isCancelled()) throw new PrintJobCancelled();
      // isCancelled can only be asked, not listened to, hence the polling: a cancellation is
      // noticed after about 50 ms. It cancels whatever runs on this client.
      const poll = setInterval(() => isCancelled() && this.cancel(), CANCEL_POLL_MS);
      try {
        return await start(this);
      } finally {
        clearInterval(poll);
      }
    });
    // The queue swallows the failure so that the next job still gets its turn. The caller receives
    // the rejection through result.
    this.#queue = result.catch(() => undefined);
    return result;
  }

  /** Has the worker ready by the time a job comes. */
  prepare(): void {
    this.#jobs.prepare();
  }

  cancel(): void {
    this.#jobs.cancel();
  }

  #start(work: PrintWork, onProgress?: AnalysisProgress): Promise<PrintAnswer> {
    // Imported on demand, so the analysis code is loaded on this thread only if the work is done
    // here.
    const runInThread = async (): Promise<PrintAnswer> =>
      (await import("./do-print-work.ts")).doPrintWork(work, onProgress);
    return this.#jobs.start((jobId) => ({ ...work, jobId }), runInThread, onProgress).promise;
  }
}

/** Three, so that the user, agents and checks don't cancel each other's work. */
const makeClients = (createWorker?: () => JobWorker) => ({
  panel: new PrintabilityClient(createWorker),
  api: new PrintabilityClient(createWorker),
  check: new PrintabilityClient(createWorker),
});

/**
 * Replaced as a whole by analyzeInWorkers. Get the client through printabilityClient for each use,
 * since a reference kept from before goes on working without a worker.
 */
let clients = makeClients();

export const printabilityClient = (forWhom: keyof typeof clients): PrintabilityClient => clients[forWhom];

/** Until then all work is done on this thread. */
export function analyzeInWorkers(): void {
  clients = makeClients(() => new Worker(new URL("./printability.worker.ts", import.meta.url), { type: "module" }));
}
