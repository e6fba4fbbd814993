import type { KernelWorker } from "#kernel/client/worker-connection.ts";

import type { AnswerOf, FullLibraryRequest, FullLibraryResponse, InputOf, OperationName } from "./messages.ts";

export type StartFullLibrary = () => KernelWorker | Promise<KernelWorker>;

/** What works at all takes seconds; what takes longer goes on for minutes and then fails. */
export const MODELLING_LIMIT_MS = 20_000;
/** Files are as large as they are. */
export const FILE_LIMIT_MS = 300_000;
const LOADING_LIMIT_MS = 300_000;
/** Timers with a longer time ring at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;
const IDLE_MS = 300_000;
/** The library frees little by itself, so a worker that has grown is replaced. */
const LARGEST_HEAP_BYTES = 400 * 2 ** 20;

/**
 * The complete build of the CAD library, for the few operations that the kernel's own lacks or can't be stopped in. It
 * runs in a worker of its own, started on first need: a crash or an endless call ends only that one.
 */
export class FullLibrary {
  readonly #start: StartFullLibrary | undefined;
  #loaded: Promise<Connection> | undefined;
  #lastCall: Promise<unknown> = Promise.resolve();
  #idleTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(start?: StartFullLibrary) {
    this.#start = start;
  }

  get isAvailable(): boolean {
    return this.#start !== undefined;
  }

  /** Starts loading, for a call that will come. */
  async prepare(): Promise<void> {
    // The call will try again, and tell.
    await this.#inTurn(() => this.#connect()).catch(() => {});
  }

  /** Fails with an ordinary error in the user's words, whatever happens to the worker. */
  run<Name extends OperationName>(
    name: Name,
    input: InputOf<Name>,
    limitMs = MODELLING_LIMIT_MS,
  ): Promise<AnswerOf<Name>> {
    const answer = this.#inTurn(async () => {
      const connection = await this.#connect();
      const { answer: found, heapBytes } = await connection.ask({ name, input }, limitMs);
      if (heapBytes > LARGEST_HEAP_BYTES) this.stop();
      return found;
    });
    // Whoever asked will try other values, and needn't wait for another worker then.
    answer.catch(() => this.prepare());
    return answer;
  }

  /** The next call starts a new worker. */
  stop(): void {
    clearTimeout(this.#idleTimer);
    this.#loaded?.then((connection) => connection.close()).catch(() => {});
    this.#loaded = undefined;
  }

  #inTurn<Result>(call: () => Promise<Result>): Promise<Result> {
    const result = this.#lastCall.then(() => {
      clearTimeout(this.#idleTimer);
      return call();
    });
    this.#lastCall = result.then(
      () => (this.#idleTimer = setTimeout(() => this.stop(), IDLE_MS)),
      // After an exception nobody knows what state the library is in.
      () => this.stop(),
    );
    return result;
  }

  async #connect(): Promise<Connection> {
    const known = await this.#loaded;
    if (known?.isAlive) return known;
    this.stop();
    this.#loaded = this.#load();
    return this.#loaded;
  }

  async #load(): Promise<Connection> {
    if (!this.#start) throw new Error("this kernel has no second CAD library");
    const connection = new Connection(await this.#start());
    try {
      await connection.ask(null, LOADING_LIMIT_MS);
      return connection;
    } catch (error) {
      connection.close();
      throw error;
    }
  }
}

class Connection {
  isAlive = true;
  readonly #worker: KernelWorker;
  #onCrash: ((reason: string) => void) | undefined;

  constructor(worker: KernelWorker) {
    this.#worker = worker;
    worker.addEventListener("error", (event) => {
      // Or the window would take it for a crash of the kernel.
      event.preventDefault();
      this.isAlive = false;
      this.#onCrash?.(event.message || "its worker failed");
    });
  }

  /** Without a request, waits for the word that the library has loaded. */
  ask<Name extends OperationName>(
    request: FullLibraryRequest<Name> | null,
    limitMs: number,
  ): Promise<{ answer: AnswerOf<Name>; heapBytes: number }> {
    return new Promise((resolve, reject) => {
      const stop = () => fail(`the operation was stopped after ${limitMs / 1000} s`);
      const timer = setTimeout(stop, Math.min(limitMs, LONGEST_TIMER_MS));
      function fail(message: string, isBug = false): void {
        clearTimeout(timer);
        reject(isBug ? new TypeError(message) : new Error(message));
      }
      const receive = ({ data }: MessageEvent<FullLibraryResponse<AnswerOf<Name>>>): void => {
        if (data.type === "failure") return fail(data.message, data.isBug);
        clearTimeout(timer);
        resolve(data);
      };
      this.#onCrash = (reason) => fail(`the second CAD library stopped (${reason})`);
      this.#worker.addEventListener("message", receive, { once: true });
      if (request) this.#worker.postMessage(request);
    });
  }

  close(): void {
    this.#worker.terminate();
  }
}
