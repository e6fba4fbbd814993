import { isEvaluation, type Job } from "./worker-job.ts";

/** How long, in milliseconds, the worker may go on with what nobody wants: a new one has to build the model anew. */
const PATIENCE_MS = 3000;

interface WorkListeners {
  /** The worker has taken up what somebody waits for, other than an evaluation, or is done with it. */
  readonly onQuery: (job: Job | undefined) => void;
  /** The worker stays at what nobody wants. It can't be told to stop. */
  readonly onWaste: () => void;
}

/** Watches what the worker is at, and who waits for it. */
export class WorkWatch {
  readonly #listeners: WorkListeners;
  #job: Job | undefined;
  #began = 0;
  #query: Job | undefined;
  #unwanted: Job | undefined;
  #patience: ReturnType<typeof setTimeout> | undefined;

  constructor(listeners: WorkListeners) {
    this.#listeners = listeners;
  }

  /** To be told whenever the job may be another one, or has lost whoever waited for it. */
  follow(job: Job | undefined, isOfFormerProject: boolean): void {
    if (job !== this.#job) {
      this.#job = job;
      this.#began = performance.now();
    }
    const query = job && !job.isUnwanted && !isEvaluation(job) ? job : undefined;
    if (query !== this.#query) {
      this.#query = query;
      this.#listeners.onQuery(query);
    }
    const unwanted = job?.isUnwanted ? job : undefined;
    if (unwanted === this.#unwanted) return;
    this.#unwanted = unwanted;
    clearTimeout(this.#patience);
    if (!unwanted) return;
    // The next project has no model yet that a new worker would have to build anew, so the time before counts as well.
    const waitedMs = isOfFormerProject ? performance.now() - this.#began : 0;
    this.#patience = setTimeout(this.#listeners.onWaste, Math.max(0, PATIENCE_MS - waitedMs));
  }
}
