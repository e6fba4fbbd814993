import { WorkerJobRunner, type JobEvent, type JobWorker } from "#store/worker-jobs/worker-job-runner.ts";

import { CompareCancelledError } from "./engine/compare-errors.ts";
import type { CompareProgress, CompareResult } from "./engine/compare-types.ts";
import type { CompareReply, CompareRequest, CompareWork } from "./messages.ts";

function decode(reply: CompareReply): JobEvent<CompareResult> {
  if (reply.type === "progress") return { kind: "progress", fraction: reply.fraction, label: reply.label };
  if (reply.type === "result") return { kind: "done", value: reply.result };
  return { kind: "failed", error: Object.assign(new Error(reply.message), { name: reply.name ?? "Error" }) };
}

const cancelled = (): Error => new CompareCancelledError();

/** Compares one pair at a time: in a worker of its own or, without a way to start one, on this thread. */
class CompareClient {
  readonly #jobs: WorkerJobRunner<CompareReply, CompareResult>;
  #signal = { aborted: false };
  #queue: Promise<unknown> = Promise.resolve();

  constructor(createWorker?: () => JobWorker) {
    this.#jobs = new WorkerJobRunner({ createWorker, decode, cancelled, crashMessage: "The comparison worker failed" });
  }

  /** The comparison before it fails with a `CompareCancelledError`. */
  compare(work: CompareWork, onProgress?: CompareProgress): Promise<CompareResult> {
    this.cancel();
    const signal = (this.#signal = { aborted: false });
    const runInThread = async (): Promise<CompareResult> => {
      const { compareMeshDeviation } = await import("./engine/compare-mesh-deviation.ts");
      return compareMeshDeviation(work.body, work.mesh, { ...work.options, signal, onProgress });
    };
    const message = (jobId: number): CompareRequest => ({ type: "compare", jobId, ...work });
    return this.#jobs.start(message, runInThread, onProgress).promise;
  }

  /** Waits for those that were asked for before it. Null when it is no longer wanted by then. */
  compareInTurn(work: CompareWork, isCancelled: () => boolean): Promise<CompareResult | null> {
    const result = this.#queue.then(() => (isCancelled() ? null : this.compare(work)));
    this.#queue = result.catch(() => undefined);
    return result;
  }

  cancel(): void {
    this.#signal.aborted = true;
    this.#jobs.cancel();
  }
}

/** Three, so that the user, agents and checks don't cancel each other's work. */
const makeClients = (createWorker?: () => JobWorker) => ({
  panel: new CompareClient(createWorker),
  api: new CompareClient(createWorker),
  check: new CompareClient(createWorker),
});

let clients = makeClients();

export const compareClient = (forWhom: keyof typeof clients): CompareClient => clients[forWhom];

/** Until then all comparing is done on this thread. */
export function compareInWorkers(): void {
  clients = makeClients(() => new Worker(new URL("./compare.worker.ts", import.meta.url), { type: "module" }));
}
