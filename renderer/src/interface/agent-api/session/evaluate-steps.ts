/*
 * Runs a list of steps through the kernel on its preview channel and turns the way the run ends
 * into a result or an `ApiError`. It waits for the kernel to be ready, then for the outcome of its
 * turn. Only "done" answers; the other three outcomes throw, each with a code that tells the
 * client whether to wait, ask or give up.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { evaluateInTurn } from "#store/document/evaluation/evaluate-in-turn.ts";

import { ApiError } from "../errors/api-error.ts";
import { kernelTimeoutApiError } from "../errors/error-makers.ts";

/** What the steps make, beside the document; touched ones must leave valid solids, or they count as failed. */
export async function evaluateSteps(
  kernel: KernelClient,
  features: readonly FeatureRecord[],
  touched: readonly string[] = [],
): Promise<EvaluationResult> {
  await kernel.whenReady();
  // With nothing touched the spread adds no `commitCheck` key at all, so no step is held to the
  // stricter check.
  const outcome = await evaluateInTurn(kernel, {
    channel: "preview",
    revision: 0,
    features,
    ...(touched.length > 0 && { commitCheck: touched }),
  }).outcome;
  switch (outcome.kind) {
    case "done":
      return outcome.result;
    case "failed":
      // A timeout keeps a code of its own, so that clients can tell it from a kernel that broke
      // down.
      throw outcome.code === "kernelTimeout"
        ? kernelTimeoutApiError(outcome.message)
        : new ApiError("internal", `CAD kernel failed: ${outcome.message}`);
    case "cancelled":
      throw new ApiError("cancelled", "The computation was cancelled in the app", {
        hint: "The document is unchanged. Ask the user before trying the same again.",
      });
    case "superseded":
      throw new ApiError("busy", "The CAD kernel is busy with UI previews", {
        hint: "Retry when the UI tool session has ended.",
      });
  }
}
