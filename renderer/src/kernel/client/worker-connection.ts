import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { FeatureSender } from "#kernel/protocol/feature-transport.ts";
import type { KernelRequest, KernelResponse } from "#kernel/protocol/messages.ts";
import { ResultReceiver } from "#kernel/protocol/result-transport.ts";

export type KernelWorker = Pick<Worker, "addEventListener" | "postMessage" | "terminate">;

type SentResponse = Extract<KernelResponse, { readonly type: "result" }>;

/** A response whose result is whole again. */
export type ReceivedResponse =
  | Exclude<KernelResponse, SentResponse>
  | (Omit<SentResponse, "result"> & { readonly result: EvaluationResult });

interface Listeners {
  readonly onResponse: (response: ReceivedResponse) => void;
  readonly onCrash: (message: string) => void;
}

/** One worker, and what both sides know of each other. Nothing is heard of it once it is closed. */
export class WorkerConnection {
  readonly #worker: KernelWorker;
  readonly #features = new FeatureSender();
  readonly #results = new ResultReceiver();
  #isOpen = true;

  constructor(worker: KernelWorker, { onResponse, onCrash }: Listeners) {
    this.#worker = worker;
    worker.addEventListener("message", ({ data }: MessageEvent<KernelResponse>) => {
      if (this.#isOpen) onResponse(this.#receive(data));
    });
    worker.addEventListener("error", (event) => {
      event.preventDefault();
      if (this.#isOpen) onCrash(event.message || "the kernel worker failed");
    });
  }

  send(request: KernelRequest): void {
    this.#worker.postMessage(this.#features.encode(request));
  }

  close(): void {
    this.#isOpen = false;
    this.#worker.terminate();
  }

  /** Also results that nobody waits for any more pass through here, since the next one builds on them. */
  #receive(response: KernelResponse): ReceivedResponse {
    return response.type === "result" ? { ...response, result: this.#results.decode(response.result) } : response;
  }
}
