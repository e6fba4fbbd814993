import { Worker } from "node:worker_threads";

import type { KernelWorker } from "#kernel/client/worker-connection.ts";

/** A thread of this process that can be used like a worker of the window. */
export class NodeWorker extends EventTarget implements KernelWorker {
  readonly #thread: Worker;

  constructor(script: URL, workerData?: unknown) {
    super();
    this.#thread = new Worker(script, { workerData });
    this.#thread.on("message", (data) => this.dispatchEvent(new MessageEvent("message", { data })));
    this.#thread.on("error", ({ message }) => this.#fail(message));
    // Such as a thread that ran out of memory; nobody listens any more when it was told to end.
    this.#thread.on("exit", (code) => this.#fail(`the kernel thread ended with code ${code}`));
  }

  postMessage(message: unknown): void {
    this.#thread.postMessage(message);
  }

  terminate(): void {
    void this.#thread.terminate();
  }

  #fail(message: string): void {
    this.dispatchEvent(Object.assign(new Event("error", { cancelable: true }), { message }));
  }
}
