/*
 * Hands sketches to a worker for solving and matches its answers to the requests by id. `solve`
 * files each request in `#pending`, from where `#receive` settles it, or `#rejectAll` when the
 * worker crashes, is disposed of or stays silent too long. The watchdog runs only while requests
 * are open.
 */
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { keepRecords } from "#foundation/sketch-solver/keep-records.ts";
import type { SketchSolver, SolveRequest, SolveResult } from "#foundation/sketch-solver/solve-request.ts";
import type { SolverAnswer, SolverMessage } from "#foundation/sketch-solver/worker-messages.ts";

export type SolverWorker = Pick<Worker, "addEventListener" | "postMessage" | "terminate">;

interface OpenRequest {
  readonly request: SolveRequest;
  readonly resolve: (result: SolveResult) => void;
  readonly reject: (error: Error) => void;
}

/** A worker that was killed tells nobody, and an open sketch can't even be finished while it waits for an answer. */
const LONGEST_SILENCE_MS = 20_000;

/** The window's way to the solver worker, which it starts with the first request and again after a crash. */
export class SolverWorkerClient implements SketchSolver {
  readonly #createWorker: () => SolverWorker;
  readonly #pending = new Map<number, OpenRequest>();
  #worker: SolverWorker | undefined;
  /** The last one that the worker got. */
  #sent: Sketch | undefined;
  /**
   * Not reset with a new worker, so a late answer from a former one can't settle a newer request.
   */
  #nextId = 1;
  #watchdog: ReturnType<typeof setTimeout> | undefined;

  constructor(createWorker: () => SolverWorker) {
    this.#createWorker = createWorker;
  }

  solve(request: SolveRequest): Promise<SolveResult> {
    const id = this.#nextId++;
    return new Promise((resolve, reject) => {
      const worker = this.#ensure();
      const { sketch, ...others } = request;
      // The worker has to remember the last sketch it got, as one that is the same object isn't
      // sent again.
      const message: SolverMessage = { id, request: sketch === this.#sent ? others : request };
      worker.postMessage(message);
      // Noted only after posting: if `postMessage` throws, the promise rejects, and the sketch
      // doesn't count as sent.
      this.#sent = sketch;
      this.#pending.set(id, { request, resolve, reject });
      // Later requests don't restart the timer, or a steady stream of them would keep a silent
      // worker alive.
      if (this.#pending.size === 1) this.#watch();
    });
  }

  /**
   * Not final: the next `solve` starts another worker.
   */
  dispose(): void {
    this.#stop("Sketch solver stopped");
  }

  #stop(reason: string): void {
    this.#worker?.terminate();
    this.#worker = undefined;
    this.#rejectAll(new Error(reason));
  }

  /**
   * Begins the silence anew, or ends the watch when nothing is open.
   */
  #watch(): void {
    clearTimeout(this.#watchdog);
    if (this.#pending.size === 0) return;
    this.#watchdog = setTimeout(() => this.#stop("Sketch solver did not answer"), LONGEST_SILENCE_MS);
  }

  #ensure(): SolverWorker {
    if (this.#worker) return this.#worker;
    const worker = this.#createWorker();
    worker.addEventListener("message", ({ data }: MessageEvent<SolverAnswer>) => this.#receive(data));
    worker.addEventListener("error", ({ message }) => {
      worker.terminate();
      if (this.#worker === worker) this.#worker = undefined;
      this.#rejectAll(new Error(message || "Sketch solver worker crashed"));
    });
    this.#worker = worker;
    // A new worker knows no sketch, so its first request must carry one.
    this.#sent = undefined;
    return worker;
  }

  #receive(answer: SolverAnswer): void {
    const open = this.#pending.get(answer.id);
    if (!open) return;
    this.#pending.delete(answer.id);
    this.#watch();
    // The answer holds copies; the request was kept so that `keepRecords` can compare them with
    // the sketch that was asked about.
    if ("error" in answer) open.reject(new Error(answer.error));
    else open.resolve({ ...answer.result, sketch: keepRecords(open.request.sketch, answer.result.sketch) });
  }

  #rejectAll(error: Error): void {
    const open = [...this.#pending.values()];
    // Must come before `#watch`, which would otherwise set another timer instead of clearing it.
    this.#pending.clear();
    this.#watch();
    for (const { reject } of open) reject(error);
  }
}
