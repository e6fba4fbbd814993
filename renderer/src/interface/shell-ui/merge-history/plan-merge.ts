import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { withItemNames } from "#foundation/model/items/items-meta.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { OTHER_PROJECT, rememberProject } from "#store/document/remember-project.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";
import { itemsStore } from "#store/items-store.ts";

import { evaluateSteps, exportBodies } from "./ask-kernel.ts";
import { matchMergedBodies, type MergedBody } from "./match-bodies.ts";
import { MergeRefusal } from "./merge-refusal.ts";
import { buildMergedHistory, mergedImportStep, type MergedHistory, type MergeOptions } from "./merged-history.ts";
import { repeatableIds } from "./repeatable-ids.ts";

export interface MergePlan {
  /** The document that it was made for, and what that makes. */
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
  readonly evaluation: EvaluationResult;
  readonly merged: MergedHistory;
  /** What the merged steps make. */
  readonly result: EvaluationResult;
  readonly bodies: readonly MergedBody[];
  /** The step that holds the bodies; null when there are none. */
  readonly importStepId: string | null;
}

/** Finds the steps that make the same bodies, without changing anything. */
export async function planMerge(
  context: StoreSliceContext,
  kernel: KernelClient,
  options: MergeOptions,
): Promise<MergePlan> {
  const { getState } = context;
  const isStillOpen = rememberProject(context);
  /** After each long step, which another project cuts short; the next would keep the kernel from that one. */
  const refuseIfReplaced = (): void => {
    if (!isStillOpen()) throw new MergeRefusal(OTHER_PROJECT);
  };
  await getState().whenSettled();
  refuseIfReplaced();
  const { features, parameters } = getState();
  if (features.length === 0) throw new MergeRefusal("The History is empty: there is nothing to merge.");
  // What is shown may belong to older steps, if the evaluation of these ran out of time.
  const evaluation = await evaluateSteps(
    context,
    features,
    (message) => `Fix the failing steps first (${message}).`,
  ).finally(refuseIfReplaced);
  const oldBodies = withItemNames(evaluation.bodies, itemsStore.getState());
  const data = await exportBodies(kernel, features, oldBodies).finally(refuseIfReplaced);

  const beginIds = repeatableIds(features, (kind, taken) => getState().allocateFeatureId(kind, taken));
  const importStep = data === null ? null : mergedImportStep(beginIds()("import"), data);
  const build = (bodies: readonly MergedBody[]) =>
    buildMergedHistory({ features, parameters, evaluation, options, importStep, bodies, allocateId: beginIds() });
  const evaluateMerged = (steps: readonly FeatureRecord[]) =>
    evaluateSteps(context, steps, (message) => `The merged model does not rebuild: ${message}`).finally(
      refuseIfReplaced,
    );

  // How the bodies come back from the file decides what they still lack.
  const draft = build([]);
  const drafted = await evaluateMerged(draft.features);
  const newBodies = drafted.bodies.filter(({ createdBy }) => createdBy === importStep?.id);
  const bodies = matchMergedBodies(oldBodies, newBodies);
  if (bodies.length < oldBodies.length) {
    throw new MergeRefusal("The bodies could not be kept: some did not come back from the file.");
  }
  const merged = build(bodies);
  const isDraft = merged.features.length === draft.features.length;
  const result = isDraft ? drafted : await evaluateMerged(merged.features);
  return { features, parameters, evaluation, merged, result, bodies, importStepId: importStep?.id ?? null };
}
