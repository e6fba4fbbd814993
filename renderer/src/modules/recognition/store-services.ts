/*
 * Connects a recognition job to the window's store and kernel. All services share one abort
 * signal: evaluations are cancelled through it, kernel requests receive it, and progress reports
 * its state back to the job.
 */
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";

import type { RecognitionServices } from "./services.ts";

const NO_KERNEL = "The CAD kernel is not ready";

/** The services of one job of the window. Once it is stopped, it keeps the kernel from nothing else. */
export function storeServices(
  context: StoreSliceContext,
  stop: AbortSignal,
  report: (text: string) => void,
): RecognitionServices {
  // Fetched anew for each request, so a stopped job or an absent kernel is noticed at the next
  // call, not just at the start.
  const kernel = (): KernelClient => {
    stop.throwIfAborted();
    const client = context.kernel();
    if (!client) throw new Error(NO_KERNEL);
    return client;
  };
  return {
    async evaluate(features) {
      stop.throwIfAborted();
      const evaluation = context.evaluateDetached(features);
      if (!evaluation) throw new Error(NO_KERNEL);
      const cancel = (): void => evaluation.cancel();
      stop.addEventListener("abort", cancel);
      const outcome = await evaluation.outcome;
      // One signal serves many evaluations of a job, so finished ones must not stay registered on
      // it.
      stop.removeEventListener("abort", cancel);
      if (outcome.kind === "done") return outcome.result;
      throw new Error(outcome.kind === "failed" ? outcome.message : "Cancelled");
    },
    brepIndex: (features, bodyIds) => kernel().brepIndex(features, bodyIds, stop),
    compare: (features, request) => kernel().compareBodies(features, request, stop),
    newId: (kind, taken) => context.getState().allocateFeatureId(kind, taken),
    progress(text) {
      // After a stop the text is no longer passed on, but the caller still learns that it should
      // end.
      if (!stop.aborted) report(text);
      return stop.aborted;
    },
  };
}
