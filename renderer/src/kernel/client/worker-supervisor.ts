import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { CrashedStep } from "#kernel/library/kernel-errors.ts";
import { loadingStatus, type KernelStatus } from "#kernel/library/kernel-status.ts";
import { isStoppedStep, stoppedStep, type StepLimit } from "#kernel/library/step-watch.ts";
import type { KernelQuestion } from "#kernel/protocol/messages.ts";

import type { KernelQuery } from "./kernel-client.ts";
import { KernelTimeoutError } from "./kernel-timeout-error.ts";
import { QueryCancelledError } from "./query-cancelled-error.ts";
import { WorkWatch } from "./work-watch.ts";
import { WorkerConnection, type KernelWorker, type ReceivedResponse } from "./worker-connection.ts";
import { isEvaluation, isForFile, type Job, type JobOptions } from "./worker-job.ts";

export interface SupervisorOptions {
  /** Once the kernel library needs more memory than this, the worker is replaced as soon as it is idle. */
  readonly recycleHeapBytes?: number;
  /** For each job, an evaluation's counted from its last progress; without it nothing times out. */
  readonly jobTimeoutMs?: number;
}

interface SupervisorListeners {
  readonly onStatus: (status: KernelStatus) => void;
  /** A worker that took over from an oversized or a useless one is ready, and knows nothing of the document. */
  readonly onFreshWorker: () => void;
  readonly onQuery: (query: KernelQuery | null) => void;
}

const RECYCLE_HEAP_BYTES = 1024 ** 3;
/** After more crashes than this within the window, in milliseconds, the kernel is given up. */
const MAX_CRASHES = 3;
const CRASH_WINDOW_MS = 60_000;
/** A job is given up when the worker crashed during it this often. */
const MAX_STRIKES = 2;

type Answer<Type> = Extract<ReceivedResponse, { readonly type: Type }>;

/** Keeps a kernel worker running: replaces it when it crashes, hangs or has grown too large, and asks it again. */
export class WorkerSupervisor {
  readonly #createWorker: () => KernelWorker;
  readonly #listeners: SupervisorListeners;
  readonly #recycleHeapBytes: number;
  readonly #jobTimeoutMs: number | undefined;
  #connection: WorkerConnection | null = null;
  #isReady = false;
  /** What jobs are told while there is no worker. */
  #absence = "CAD kernel worker is not running";
  /** In the order in which the worker takes them up. */
  readonly #jobs = new Map<number, Job>();
  readonly #work: WorkWatch;
  #nextJobId = 1;
  /** Those before it belong to a project that is no longer open. */
  #firstJobOfProject = 1;
  #crashTimes: readonly number[] = [];
  /** Why the worker was restarted; told again when the new one is ready. */
  #notice: string | undefined;
  #crashedSteps: readonly CrashedStep[] = [];
  #step: StepLimit | null = null;
  #stepTimer: ReturnType<typeof setTimeout> | undefined;
  /** What the document needs: the library's memory after the present worker built it for the first time. */
  #baselineHeapBytes: number | undefined;
  #isOversized = false;
  /** The present worker took over from an oversized or a useless one. */
  #isFresh = false;

  constructor(createWorker: () => KernelWorker, listeners: SupervisorListeners, options: SupervisorOptions) {
    this.#createWorker = createWorker;
    this.#listeners = listeners;
    this.#recycleHeapBytes = options.recycleHeapBytes ?? RECYCLE_HEAP_BYTES;
    this.#jobTimeoutMs = options.jobTimeoutMs;
    this.#work = new WorkWatch({
      onQuery: (job) => listeners.onQuery(job ? { what: job.what, cancel: () => this.#abandon(job) } : null),
      onWaste: () => this.#restartFresh("Restarting CAD kernel…"),
    });
    this.#connect();
  }

  /** The worker takes the question up after those before it; its answer has to be of that type. */
  ask<Type extends ReceivedResponse["type"]>(
    question: KernelQuestion,
    what: string,
    type: Type,
    options: JobOptions = {},
  ): Promise<Answer<Type>> {
    this.recycleIfIdle();
    const connection = this.#connection;
    if (!connection) return Promise.reject(new Error(this.#absence));
    const { signal } = options;
    return new Promise((resolve, reject) => {
      if (signal?.aborted) throw new QueryCancelledError(what);
      const answer = (response: ReceivedResponse): void => {
        if (isOfType(response, type)) resolve(response);
        else reject(new Error(`The CAD kernel answered ${what} with "${response.type}"`));
      };
      const request = { ...question, jobId: this.#nextJobId++ };
      const job: Job = { ...options, request, what, answer, reject, strikes: 0, isUnwanted: false };
      this.#send(job, connection);
      this.#followWork();
      signal?.addEventListener("abort", () => this.#abandon(job));
    });
  }

  /** Of the step that the worker is in. */
  get stepLimitMs(): number | undefined {
    return this.#step?.limitMs;
  }

  /** Stops a running evaluation, at the price of the worker; other jobs are done by the next one. */
  abortEvaluation(): void {
    const evaluation = [...this.#jobs.values()].find((job) => isEvaluation(job) && !job.isUnwanted);
    if (!evaluation) return;
    this.#close(evaluation).reject(new Error("cancelled"));
    if (evaluation.sentTo === this.#connection) this.#restart();
  }

  /** What was asked for the project so far ends, except what goes into a file. */
  leaveProject(): void {
    this.#firstJobOfProject = this.#nextJobId;
    if (this.#baselineHeapBytes !== undefined) {
      // The memory never shrinks, so this worker can't tell what the next document needs.
      this.#baselineHeapBytes = undefined;
      this.#isFresh = false;
    }
    for (const job of this.#jobs.values()) {
      if (!isForFile(job) && !job.isUnwanted) this.#abandon(job);
    }
  }

  /** Replaces a worker that has grown too large, unless somebody waits for it. */
  recycleIfIdle(): void {
    if (!this.#isOversized || !this.#isReady || this.#jobs.size > 0) return;
    this.#restartFresh("Refreshing CAD kernel memory…");
  }

  dispose(): void {
    this.#disconnect();
    this.#failAll("The CAD kernel was closed.");
  }

  #connect(): void {
    this.#connection = new WorkerConnection(this.#createWorker(), {
      onResponse: (response) => this.#receive(response),
      onCrash: (message) => this.#crash(message),
    });
  }

  #disconnect(): void {
    this.#isReady = false;
    this.#followWork();
    for (const { timer } of this.#jobs.values()) clearTimeout(timer);
    for (const job of [...this.#jobs.values()].filter(({ isUnwanted }) => isUnwanted)) this.#close(job);
    this.#watchStep(null);
    this.#connection?.close();
    this.#connection = null;
    this.#isOversized = false;
    this.#isFresh = false;
    this.#baselineHeapBytes = undefined;
  }

  #restart(message = "Restarting CAD kernel…"): void {
    this.#disconnect();
    this.#connect();
    this.#listeners.onStatus(loadingStatus(message, this.#notice));
  }

  #restartFresh(message: string): void {
    this.#restart(message);
    this.#isFresh = true;
  }

  #send(job: Job, connection: WorkerConnection): void {
    this.#jobs.delete(job.request.jobId);
    this.#jobs.set(job.request.jobId, job);
    job.sentTo = connection;
    const crashedSteps = this.#crashedSteps;
    connection.send(crashedSteps.length > 0 ? { ...job.request, crashedSteps } : job.request);
    this.#startTimer(job);
  }

  #startTimer(job: Job): void {
    clearTimeout(job.timer);
    const jobTimeoutMs = this.#jobTimeoutMs;
    if (jobTimeoutMs !== undefined) job.timer = setTimeout(() => this.#timeOut(job, jobTimeoutMs), jobTimeoutMs);
  }

  #receive(response: ReceivedResponse): void {
    if (response.type === "status") return this.#receiveStatus(response.status);
    if (response.type === "stepLimit") return this.#watchStep(response.limit);
    if (response.type === "fatal") {
      const { message, jobId, step } = response;
      const isNews = step && !this.#crashedSteps.some(({ hash }) => hash === step.hash);
      return isNews ? this.#crashInStep(message, step) : this.#crash(message, jobId);
    }
    const job = this.#jobs.get(response.jobId);
    if (response.type === "progress") {
      if (job) this.#startTimer(job);
      return job?.onProgress?.(response.progress);
    }
    this.#noteHeap(heapBytesOf(response), job);
    if (!job) return;
    this.#close(job);
    if (response.type === "result") this.#forgetStoppedSteps(response.result.errors);
    if ("message" in response) job.reject(new Error(response.message));
    else job.answer(response);
    // Whoever waited for the answer may have more to ask.
    if (!isEvaluation(job)) queueMicrotask(() => this.recycleIfIdle());
  }

  #receiveStatus(status: KernelStatus): void {
    if (status.status === "error") {
      this.#absence = status.message;
      this.#giveUp(status.message, status);
      return;
    }
    if (status.status === "loading") return this.#listeners.onStatus(status);
    const notice = this.#notice;
    const isFresh = this.#isFresh;
    this.#notice = undefined;
    this.#isReady = true;
    this.#listeners.onStatus(notice === undefined ? status : { ...status, notice });
    this.#askAgain();
    this.#followWork();
    if (isFresh) this.#listeners.onFreshWorker();
  }

  /** Hands the new worker what the former one left undone, first the evaluation, which somebody watches. */
  #askAgain(): void {
    const connection = this.#connection;
    const left = [...this.#jobs.values()].filter(({ sentTo }) => sentTo !== connection);
    for (const job of left.toSorted((a, b) => Number(isEvaluation(b)) - Number(isEvaluation(a)))) {
      if (connection) this.#send(job, connection);
    }
  }

  #followWork(): void {
    const [job] = this.#isReady ? this.#jobs.values() : [];
    this.#work.follow(job, job !== undefined && job.request.jobId < this.#firstJobOfProject);
  }

  #abandon(job: Job): void {
    job.reject(new QueryCancelledError(job.what));
    job.isUnwanted = true;
    if (job.sentTo === this.#connection) this.#followWork();
    else this.#close(job);
  }

  #noteHeap(bytes: number, job: Job | undefined): void {
    // Another worker would need as much for it, whoever asks. One that crashed may have grown over a single step.
    if (bytes > 0 && this.#isFresh && job && "features" in job.request) this.#baselineHeapBytes ??= bytes;
    if (bytes > Math.max(this.#recycleHeapBytes, 2 * (this.#baselineHeapBytes ?? 0))) this.#isOversized = true;
  }

  /** The step is to blame, not the job or the kernel: the next worker leaves it out, and so gets further. */
  #crashInStep(message: string, step: CrashedStep): void {
    this.#crashedSteps = [...this.#crashedSteps, step];
    this.#restartAfterCrash(message);
  }

  #watchStep(limit: StepLimit | null): void {
    clearTimeout(this.#stepTimer);
    this.#step = limit;
    this.#stepTimer = limit ? setTimeout(() => this.#stopStep(limit), limit.silenceMs) : undefined;
  }

  #stopStep(limit: StepLimit): void {
    this.#crashedSteps = [...this.#crashedSteps, { hash: limit.hash, message: stoppedStep(limit) }];
    this.#restartAfterTimeOut(limit.limitMs);
  }

  /** Once the model does without it, a step that ran out of time may be tried again. */
  #forgetStoppedSteps(errors: EvaluationResult["errors"]): void {
    const messages = new Set(Object.values(errors));
    this.#crashedSteps = this.#crashedSteps.filter(({ message }) => !isStoppedStep(message) || messages.has(message));
  }

  /** The job during which it happened, if known; others merely waited behind it. */
  #crash(message: string, jobId?: number): void {
    this.#disconnect();
    const now = performance.now();
    this.#crashTimes = [...this.#crashTimes.filter((time) => now - time <= CRASH_WINDOW_MS), now];
    if (this.#crashTimes.length > MAX_CRASHES) {
      const advice = `The CAD kernel keeps crashing (${message}). Save your work and restart the app.`;
      this.#giveUp(`The CAD kernel crashed: ${message}`, {
        status: "error",
        message: advice,
        progress: null,
        loadMs: null,
      });
      return;
    }
    for (const job of this.#jobs.values()) {
      if (jobId !== undefined && job.request.jobId !== jobId) continue;
      job.strikes += 1;
      if (job.strikes < MAX_STRIKES) continue;
      const words = isEvaluation(job) ? "crashed while evaluating this document" : `stopped during ${job.what}`;
      this.#close(job).reject(new Error(`The CAD kernel ${words}: ${message}`));
    }
    this.#restartAfterCrash(message);
  }

  #restartAfterCrash(message: string): void {
    this.#notice = `The CAD kernel stopped unexpectedly (${message}) and was restarted. Your document is unchanged.`;
    this.#restart();
  }

  #timeOut(job: Job, budgetMs: number): void {
    this.#close(job).reject(new KernelTimeoutError(job.what, budgetMs));
    for (const other of this.#jobs.values()) {
      if (isEvaluation(other)) continue;
      const message = "The CAD kernel was restarted after another computation ran out of time; retry.";
      this.#close(other).reject(new Error(message));
    }
    this.#restartAfterTimeOut(budgetMs);
  }

  #restartAfterTimeOut(budgetMs: number): void {
    const limit = `${Math.round(budgetMs / 1000)} s`;
    this.#notice = `The CAD kernel stopped a computation that ran longer than ${limit} and was restarted. Your document is unchanged.`;
    this.#restart();
  }

  #giveUp(reason: string, status: KernelStatus): void {
    this.#disconnect();
    this.#failAll(reason);
    this.#listeners.onStatus(status);
  }

  #failAll(message: string): void {
    for (const job of this.#jobs.values()) this.#close(job).reject(new Error(message));
  }

  #close(job: Job): Job {
    clearTimeout(job.timer);
    this.#jobs.delete(job.request.jobId);
    this.#followWork();
    return job;
  }
}

const isOfType = <Type extends ReceivedResponse["type"]>(
  response: ReceivedResponse,
  type: Type,
): response is Answer<Type> => response.type === type;

const heapBytesOf = (
  response: Exclude<ReceivedResponse, { readonly type: "status" | "stepLimit" | "progress" }>,
): number =>
  (response.type === "result" ? response.result.stats.heapBytes : "heapBytes" in response && response.heapBytes) || 0;
