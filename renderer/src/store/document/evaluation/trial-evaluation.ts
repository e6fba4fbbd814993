import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";

import type { DocumentRuntime } from "../document-runtime.ts";

import { evaluateInTurn, type DetachedEvaluation } from "./evaluate-in-turn.ts";

export type TrialResult =
  | { readonly kind: "done"; readonly result: EvaluationResult }
  | { readonly kind: "failed"; readonly message: string }
  | { readonly kind: "cancelled"; readonly message: string }
  /** There is no kernel, or others kept it to themselves. */
  | { readonly kind: "busy" };

/** What the steps would make, at final quality; the document and what is shown stay as they are. */
export async function evaluateCheck(
  runtime: DocumentRuntime,
  features: readonly FeatureRecord[],
): Promise<TrialResult> {
  const { kernel } = runtime;
  if (!kernel) return { kind: "busy" };
  runtime.lastRevision += 1;
  const outcome = await evaluateInTurn(kernel, {
    channel: "preview",
    revision: runtime.lastRevision,
    features: followModel(features, runtime.get()),
  }).outcome;
  switch (outcome.kind) {
    case "done":
    case "failed":
      return outcome;
    // Callers that find the kernel busy try again, which is not what the user wants who cancelled.
    case "cancelled":
      return { kind: "cancelled", message: "Computation cancelled." };
    case "superseded":
      return { kind: "busy" };
  }
}

export interface DetachedOptions {
  /** "background" by default; "preview" goes first and makes do with coarser meshes. */
  readonly channel?: "preview" | "background";
}

/** An evaluation that its caller follows and may cancel; null without a kernel. */
export function evaluateDetached(
  runtime: DocumentRuntime,
  features: readonly FeatureRecord[],
  { channel = "background" }: DetachedOptions = {},
): DetachedEvaluation | null {
  const { kernel } = runtime;
  if (!kernel) return null;
  runtime.lastRevision += 1;
  const request = { channel, revision: runtime.lastRevision, features: followModel(features, runtime.get()) };
  if (channel === "preview") return evaluateInTurn(kernel, { ...request, quality: "preview" });
  const { id, outcome } = kernel.evaluate(request);
  return { outcome, cancel: () => kernel.cancel(id) };
}
