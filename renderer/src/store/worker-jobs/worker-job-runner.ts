import type { JobMessage } from "./job-messages.ts";
import { endOfLifeLine, isLifeLine, type LifeLineMessage } from "./life-line.ts";
import { withOwnArrays } from "./with-own-arrays.ts";

/** What a reply of the worker means. */
export type JobEvent<Value> =
  | { readonly kind: "progress"; readonly fraction: number; readonly label?: string | undefined }
  | { readonly kind: "failed"; readonly error: Error }
  | { readonly kind: "done"; readonly value: Value };

export interface JobHandle<Value> {
  readonly id: number;
  readonly promise: Promise<Value>;
  /** Does nothing once the job has ended or been replaced. */
  readonly cancel: () => void;
}

export type JobWorker = Pick<Worker, "postMessage" | "addEventListener" | "terminate">;

interface WorkerJobRunnerOptions<Reply, Value> {
  /** Without it jobs run on this thread. */
  readonly createWorker?: (() => JobWorker) | undefined;
  readonly decode: (reply: Reply) => JobEvent<Value>;
  /** Makes the error with which a cancelled job fails. */
  readonly cancelled: () => Error;
  /** For a worker that dies; what the browser says of that means nothing to users. */
  readonly crashMessage: string;
}

type OnProgress = (fraction: number, label: string) => void;

interface Job<Value> {
  readonly resolve: (value: Value) => void;
  readonly reject: (error: Error) => void;
  readonly id: number;
  readonly onProgress: OnProgress | undefined;
}

/** One job at a time, in a worker that is started when it is first needed, and ended to cancel its job. */
export class WorkerJobRunner<Reply extends JobMessage, Value> {
  readonly #options: WorkerJobRunnerOptions<Reply, Value>;
  #worker: JobWorker | null = null;
  #running: Job<Value> | null = null;
  #nextId = 1;

  constructor(options: WorkerJobRunnerOptions<Reply, Value>) {
    this.#options = options;
  }

  get busy(): boolean {
    return this.#running !== null;
  }

  /** Starts the worker for a job that is soon to come. */
  prepare(): void {
    const { createWorker } = this.#options;
    if (createWorker) this.#worker ??= this.#wired(createWorker());
  }

  /** Cancels the job that runs. Without a worker, progress is the business of `runInThread`. */
  start(
    buildMessage: (jobId: number) => JobMessage,
    runInThread: () => Value | Promise<Value>,
    onProgress?: OnProgress,
    transfer: readonly Transferable[] = [],
  ): JobHandle<Value> {
    this.cancel();
    const id = this.#nextId++;
    const promise = new Promise<Value>((resolve, reject) => {
      const job = { id, onProgress, resolve, reject };
      const { createWorker } = this.#options;
      if (createWorker)
        (this.#worker ??= this.#wired(createWorker())).postMessage(...withOwnArrays(buildMessage(id), transfer));
      else setTimeout(() => void this.#runHere(job, runInThread));
      this.#running = job;
    });
    const cancel = (): void => {
      if (this.#running?.id === id) this.cancel();
    };
    return { id, promise, cancel };
  }

  /** An idle worker stays for the next job. */
  cancel(): void {
    if (!this.#running) return;
    this.#dropWorker();
    this.#fail(this.#running, this.#options.cancelled());
  }

  /** The runner stays usable. */
  dispose(): void {
    this.cancel();
    this.#dropWorker();
  }

  async #runHere(job: Job<Value>, run: () => Value | Promise<Value>): Promise<void> {
    if (this.#running !== job) return;
    try {
      this.#hear(job, { kind: "done", value: await run() });
    } catch (error) {
      this.#fail(job, error);
    }
  }

  #wired(worker: JobWorker): JobWorker {
    worker.addEventListener("message", ({ data }: MessageEvent<Reply | LifeLineMessage>) => {
      if (isLifeLine(data)) void endOfLifeLine(data.lock).then(() => this.#endOf(worker));
      else if (this.#running?.id === data.jobId) this.#hear(this.#running, this.#options.decode(data));
    });
    worker.addEventListener("error", (event) => {
      event.preventDefault();
      this.#endOf(worker);
    });
    return worker;
  }

  #endOf(worker: JobWorker): void {
    if (this.#worker !== worker) return;
    this.#dropWorker();
    if (this.#running) this.#fail(this.#running, this.#options.crashMessage);
  }

  #hear(job: Job<Value>, event: JobEvent<Value>): void {
    if (this.#running !== job) return;
    if (event.kind === "progress") {
      job.onProgress?.(event.fraction, event.label ?? "");
      return;
    }
    this.#running = null;
    if (event.kind === "done") job.resolve(event.value);
    else job.reject(event.error);
  }

  #fail(job: Job<Value>, thrown: unknown): void {
    this.#hear(job, { kind: "failed", error: thrown instanceof Error ? thrown : new Error(String(thrown)) });
  }

  #dropWorker(): void {
    this.#worker?.terminate();
    this.#worker = null;
  }
}
