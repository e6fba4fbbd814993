import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { loadingStatus, type KernelProgress, type KernelStatus } from "#kernel/library/kernel-status.ts";

import {
  KERNEL_CHANNELS,
  type EvaluationHandle,
  type EvaluationOutcome,
  type EvaluationRequest,
  type KernelActivity,
  type KernelChannel,
  type KernelQuery,
  type Unsubscribe,
} from "./kernel-client.ts";
import { isKernelTimeout } from "./kernel-timeout-error.ts";

interface Job {
  readonly id: number;
  readonly request: EvaluationRequest;
  /** Only the first outcome counts. */
  readonly end: (outcome: EvaluationOutcome) => void;
}

/** How long, in milliseconds, others wait behind an evaluation of another project. */
const PATIENCE_MS = 3000;
/** At least, behind a step that nobody wants any more. */
const PATIENCE_IN_STEP_MS = 5000;

/** Decides which evaluation runs next; how one is run is up to the subclass. */
export abstract class KernelAdapter {
  readonly #waiting = new Map<KernelChannel, Job>();
  #running: Job | null = null;
  /** Since when nobody waits for the running evaluation. */
  #outdatedSince: number | null = null;
  #progressAt = -Infinity;
  /** The longest that each step took, in milliseconds: what it would cost to build the model anew. */
  readonly #stepTimes = new Map<string, number>();
  #patience: ReturnType<typeof setTimeout> | undefined;
  #nextId = 1;
  readonly #statusListeners = new Set<(status: KernelStatus) => void>();
  readonly #activityListeners = new Set<(activity: KernelActivity | null) => void>();
  readonly #queryListeners = new Set<(query: KernelQuery | null) => void>();
  #currentStatus: KernelStatus = loadingStatus("Loading CAD kernel…");
  #activity: KernelActivity | null = null;
  #queryAtWork: KernelQuery | null = null;
  protected isDisposed = false;

  get status(): KernelStatus {
    return this.#currentStatus;
  }

  onStatus(listener: (status: KernelStatus) => void): Unsubscribe {
    return subscribe(this.#statusListeners, listener, this.#currentStatus);
  }

  onActivity(listener: (activity: KernelActivity | null) => void): Unsubscribe {
    return subscribe(this.#activityListeners, listener, this.#activity);
  }

  onQuery(listener: (query: KernelQuery | null) => void): Unsubscribe {
    return subscribe(this.#queryListeners, listener, this.#queryAtWork);
  }

  evaluate(request: EvaluationRequest): EvaluationHandle {
    const id = this.#nextId++;
    const { revision, channel } = request;
    const { status, message } = this.#currentStatus;
    const outcome = new Promise<EvaluationOutcome>((end) => {
      if (this.isDisposed) return end({ kind: "cancelled", revision });
      if (status === "error") return end({ kind: "failed", revision, message });
      const former = this.#waiting.get(channel);
      this.#waiting.set(channel, { id, request, end });
      former?.end({ kind: "superseded", revision: former.request.revision });
    });
    this.#pump();
    this.#losePatience();
    return { id, revision, outcome };
  }

  evaluateInBackground(request: EvaluationRequest): void {
    if (!this.#running && this.#waiting.size === 0) this.evaluate(request);
  }

  cancel(jobId: number, { hard = false }: { readonly hard?: boolean } = {}): void {
    for (const [channel, { id, request, end }] of this.#waiting) {
      if (id !== jobId) continue;
      this.#waiting.delete(channel);
      end({ kind: "cancelled", revision: request.revision });
    }
    const running = this.#running;
    if (running?.id !== jobId) return;
    running.end({ kind: "cancelled", revision: running.request.revision });
    this.#outdatedSince ??= performance.now();
    if (hard) this.#stopRunning();
    else this.#losePatience();
  }

  leaveProject(): void {
    for (const { id } of [...this.#waiting.values(), ...(this.#running ? [this.#running] : [])]) this.cancel(id);
  }

  dispose(): void {
    this.isDisposed = true;
    clearTimeout(this.#patience);
    for (const { request, end } of [...this.#waiting.values(), ...(this.#running ? [this.#running] : [])]) {
      end({ kind: "cancelled", revision: request.revision });
    }
    this.#waiting.clear();
    this.#running = null;
    this.#statusListeners.clear();
    this.#activityListeners.clear();
    this.#queryListeners.clear();
  }

  whenReady(): Promise<void> {
    let stop: Unsubscribe | undefined;
    const settled = new Promise<void>((resolve, reject) => {
      stop = this.onStatus(({ status, message }) => {
        if (status === "ready") resolve();
        else if (status === "error") reject(new Error(message));
      });
    });
    return settled.finally(() => stop?.());
  }

  /** Answers the result, or rejects with the reason why there is none. */
  protected abstract run(
    request: EvaluationRequest,
    onProgress: (progress: KernelProgress) => void,
  ): Promise<EvaluationResult>;

  /** Stops the evaluation that `run` was called for last. */
  protected abstract abortRunning(): void;

  /** The longest that the evaluation may stay in its present step when nobody wants it. */
  protected abstract stepPatienceMs(): number;

  /** Called whenever no evaluation runs or waits. */
  protected abstract onIdle(): void;

  protected setStatus(status: KernelStatus): void {
    this.#currentStatus = status;
    for (const listener of this.#statusListeners) listener(status);
    if (status.status === "ready") this.#pump();
    if (status.status !== "error") return;
    const waiting = [...this.#waiting.values()];
    this.#waiting.clear();
    for (const { request, end } of waiting) {
      end({ kind: "failed", revision: request.revision, message: status.message });
    }
  }

  protected setQuery(query: KernelQuery | null): void {
    this.#queryAtWork = query;
    for (const listener of this.#queryListeners) listener(query);
  }

  #setActivity(activity: KernelActivity | null): void {
    this.#activity = activity;
    for (const listener of this.#activityListeners) listener(activity);
  }

  #stopRunning(): void {
    this.#running = null;
    this.#setActivity(null);
    this.abortRunning();
    this.#pump();
  }

  /** After an undo nobody should have to wait until a step has used up its time, nor in another project for any step. */
  #losePatience(): void {
    clearTimeout(this.#patience);
    if (!this.#running || this.#outdatedSince === null || this.#waiting.size === 0) return;
    // Its steps may all be quick, and many.
    const isUseless = !this.#isAnyStepWaitedFor();
    const since = isUseless ? this.#outdatedSince : Math.max(this.#outdatedSince, this.#progressAt);
    const leftMs = since + (isUseless ? PATIENCE_MS : this.#patienceInStepMs()) - performance.now();
    if (leftMs > 0) this.#patience = setTimeout(() => this.#losePatience(), leftMs);
    else if (isUseless || !this.#isStepWaitedFor()) this.#stopRunning();
  }

  /** As long as it would take another worker to be as far: until then, the step may well end first. */
  #patienceInStepMs(): number {
    const steps = this.#running?.request.features ?? [];
    const anewMs = (this.#currentStatus.loadMs ?? 0) + sumOf(steps, ({ id }) => this.#stepTimes.get(id) ?? 0);
    return Math.min(this.stepPatienceMs(), Math.max(PATIENCE_IN_STEP_MS, anewMs));
  }

  /** Whether a waiting evaluation could start from a step of the running one. */
  #isAnyStepWaitedFor(): boolean {
    const first = this.#running?.request.features[0];
    return [...this.#waiting.values()].some(({ request }) => request.features[0] === first);
  }

  /** Whether a waiting evaluation would come to the same step again. */
  #isStepWaitedFor(): boolean {
    const running = this.#running;
    const activity = this.#activity;
    if (!running || !activity?.progress) return true;
    const { features } = running.request;
    const { done, total } = activity.progress;
    const begun = features.slice(0, features.length - total + done + 1);
    return [...this.#waiting.values()].some(({ request }) => begun.every((step, at) => step === request.features[at]));
  }

  /** Starts the next evaluation, unless one runs or the kernel isn't ready. */
  #pump(): void {
    if (this.#running || this.isDisposed || this.#currentStatus.status !== "ready") return;
    const channel = KERNEL_CHANNELS.find((name) => this.#waiting.has(name));
    const job = channel && this.#waiting.get(channel);
    if (!job) return this.onIdle();
    this.#waiting.delete(channel);
    this.#running = job;
    this.#outdatedSince = null;
    clearTimeout(this.#patience);
    void this.#runJob(job);
  }

  async #runJob(job: Job): Promise<void> {
    const { id: jobId, request, end } = job;
    const { channel, revision } = request;
    const activity = { jobId, channel, revision, startedAt: performance.now() };
    this.#setActivity({ ...activity, progress: null });
    let step: string | null = null;
    const onProgress = (progress: KernelProgress): void => {
      if (this.#running !== job) return;
      const now = performance.now();
      if (step !== null) this.#stepTimes.set(step, Math.max(this.#stepTimes.get(step) ?? 0, now - this.#progressAt));
      step = progress.phase === "model" ? progress.featureId : null;
      this.#setActivity({ ...activity, progress });
      this.#progressAt = now;
      this.#losePatience();
    };
    const outcome = await this.run(request, onProgress).then(
      (result): EvaluationOutcome => ({ kind: "done", revision, result }),
      (error: unknown): EvaluationOutcome => ({
        kind: "failed",
        revision,
        message: errorText(error),
        ...(isKernelTimeout(error) && { code: "kernelTimeout" }),
      }),
    );
    if (this.#running === job) {
      this.#running = null;
      this.#setActivity(null);
      end(outcome);
    }
    this.#pump();
  }
}

function subscribe<Value>(listeners: Set<(value: Value) => void>, listener: (value: Value) => void, value: Value) {
  // A set would take the same function only once, though it may be subscribed twice.
  const entry = (next: Value): void => listener(next);
  listeners.add(entry);
  listener(value);
  return () => void listeners.delete(entry);
}
