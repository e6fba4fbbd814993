import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { createStore } from "#store/observable.ts";

import { pinDistance, type KernelRef } from "./exact-distance.ts";
import { measureRefsKey, type MeasureRef } from "./measurement/measure-ref.ts";
import type { PairDistance } from "./measurement/measurement.ts";

/** Null where there is no exact distance to be had. */
type Answer = PairDistance | "pending" | null;

/** By evaluation, since undo brings back the very same one. */
const answers = new WeakMap<EvaluationResult, Map<string, Answer>>();
let kernel: KernelClient | null = null;

/** Counts the kernel's answers, for those who wait for one. */
export const pairDistancesStore = createStore(() => ({ answered: 0 }));

export function attachDistanceKernel(client: KernelClient): void {
  kernel = client;
}

/** Answers at once, for the document's evaluation; the kernel is asked once for each pair and evaluation. */
export function kernelDistance(a: MeasureRef, b: MeasureRef): Answer {
  if (a.kind === "mesh" || b.kind === "mesh") return null;
  const { evaluation, evaluationError, evaluationPending } = documentStore.getState();
  const known = answers.get(evaluation) ?? new Map<string, Answer>();
  const key = measureRefsKey([a, b]);
  const answer = known.get(key);
  if (answer !== undefined) return answer;
  if (evaluationError || kernel?.status.status !== "ready") return null;
  if (evaluationPending) return "pending";

  answers.set(evaluation, known.set(key, "pending"));
  void ask(kernel, evaluation, a, b).then((result) => {
    if (result === "outdated") known.delete(key);
    else known.set(key, result);
    return pairDistancesStore.setState(({ answered }) => ({ answered: answered + 1 }));
  });
  return "pending";
}

async function ask(
  client: KernelClient,
  evaluation: EvaluationResult,
  a: KernelRef,
  b: KernelRef,
): Promise<PairDistance | "outdated" | null> {
  // An edit may be under way that has set its steps, but not yet marked the evaluation as pending.
  await Promise.resolve();
  const state = documentStore.getState();
  if (state.evaluation !== evaluation || state.evaluationPending || state.evaluationError) return "outdated";
  return pinDistance(client, activeFeatures(state.features, state.rollbackBefore), a, b).catch(() => null);
}
