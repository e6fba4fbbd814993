import { sameItems } from "#foundation/basics/values/same-content.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { reuseBodies } from "#foundation/model/evaluation/reuse-bodies.ts";
import { withFormulaWarnings } from "#foundation/model/parameters/formula-warnings.ts";
import { isMovedBody } from "#foundation/model/references/follow-references.ts";
import { remapSelectionItem } from "#foundation/model/selection/remap-selection-item.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentFields } from "../document-state.ts";
import { parameterValues } from "../parameter-values.ts";

import { activeFeatures } from "./active-features.ts";

/** Brings the shown evaluation up to date, at once when the result of these very steps is remembered. */
export function evaluateDocument(runtime: DocumentRuntime): void {
  const { kernel, documentJob, evaluations } = runtime;
  const features = activeList(runtime);
  if (documentJob) kernel?.cancel(documentJob.id);
  runtime.documentJob = null;
  const known = evaluations.get(features);
  if (known) {
    applyEvaluation(runtime, known);
    return;
  }
  const { evaluationPending, evaluationError } = runtime.get();
  if (!evaluationPending || evaluationError) runtime.set({ evaluationPending: true, evaluationError: null });
  // A cancelled request still runs to its end, so changes that come together make do with one.
  queueMicrotask(() => void requestEvaluation(runtime, features));
}

async function requestEvaluation(runtime: DocumentRuntime, features: readonly FeatureRecord[]): Promise<void> {
  const { kernel, documentJob } = runtime;
  const isWanted = runtime.get().evaluationPending && activeList(runtime) === features;
  if (!kernel || documentJob || !isWanted) return;
  runtime.lastRevision += 1;
  const job = kernel.evaluate({ channel: "document", revision: runtime.lastRevision, features });
  runtime.documentJob = job;
  const outcome = await job.outcome;
  if (runtime.documentJob !== job) return;
  runtime.documentJob = null;
  if (outcome.kind === "done") applyEvaluation(runtime, rememberEvaluation(runtime, features, outcome.result));
  if (outcome.kind === "failed") {
    const { message, code = "failed" } = outcome;
    // A kernel that was given up has told what the user can do now.
    const isGivenUp = runtime.get().kernelStatus === "error";
    runtime.set({
      evaluationPending: false,
      evaluationError: { code, message },
      ...(!isGivenUp && { kernelMessage: message }),
    });
  }
  if (outcome.kind === "cancelled") runtime.set(CANCELLED);
}

/** The document stays without an evaluation until it changes. */
export const CANCELLED = {
  evaluationPending: false,
  evaluationError: { code: "cancelled", message: "Computation cancelled." },
} as const satisfies Partial<DocumentFields>;

/** Keeps the result for the next time that these very steps are the active ones. */
export function rememberEvaluation(
  runtime: DocumentRuntime,
  features: readonly FeatureRecord[],
  result: EvaluationResult,
): EvaluationResult {
  const reused = reuseBodies(result, runtime.get().evaluation);
  runtime.evaluations.set(features, reused);
  return reused;
}

function applyEvaluation(runtime: DocumentRuntime, result: EvaluationResult): void {
  const state = runtime.get();
  const { features, parameters, rollbackBefore } = state;
  runtime.lastEvaluated = { features, parameters, rollbackBefore };
  const found = withUnseenReferences(runtime, result);
  const patch = evaluatedPatch(
    state,
    withFormulaWarnings(found, features, parameterValues(parameters), rollbackBefore),
  );
  if (runtime.committedSelection === state.selection) runtime.committedSelection = patch.selection;
  runtime.set({ ...patch, hiddenBodyIds: hiddenAmong(runtime, result) });
}

/**
 * With what the steps behind the rollback bar found when these very steps were last built as a whole: an edit above them
 * has them write it down like all others. Where they took bodies counts only while they are seen.
 */
function withUnseenReferences(runtime: DocumentRuntime, result: EvaluationResult): EvaluationResult {
  const { features, rollbackBefore } = runtime.get();
  const whole = rollbackBefore === null ? undefined : runtime.evaluations.get(features);
  if (!whole?.movedReferences) return result;
  const { movedReferences } = whole;
  const unseen = features.slice(activeList(runtime).length).flatMap(({ id }) => {
    const moved = movedReferences[id]?.filter((reference) => !isMovedBody(reference)) ?? [];
    return moved.length > 0 ? [[id, moved] as const] : [];
  });
  return { ...result, movedReferences: { ...result.movedReferences, ...Object.fromEntries(unseen) } };
}

/** Those that an undo or a mended step brings back are hidden again. */
function hiddenAmong(runtime: DocumentRuntime, { bodies }: EvaluationResult): readonly string[] {
  const { hiddenBodyIds } = runtime.get();
  const [all, bodyIds] = [new Set([...hiddenBodyIds, ...runtime.hiddenWhenGone]), new Set(bodies.map(({ id }) => id))];
  runtime.hiddenWhenGone = [...all].filter((id) => !bodyIds.has(id));
  return formerIfSame(
    hiddenBodyIds,
    [...all].filter((id) => bodyIds.has(id)),
  );
}

const formerIfSame = <Item>(former: readonly Item[], list: readonly Item[]): readonly Item[] =>
  sameItems(former, list) ? former : list;

/** The evaluation, and what refers to its bodies without those that are gone; lists that lose nothing stay the same. */
function evaluatedPatch(state: DocumentFields, evaluation: EvaluationResult) {
  const featureIds = new Set(state.features.map(({ id }) => id));
  const bodyIds = new Set(evaluation.bodies.map(({ id }) => id));
  const remap = (item: SelectionItem): SelectionItem | null => remapSelectionItem(item, evaluation, featureIds);
  const { selection, isolatedBodyIds } = state;
  const isolated = isolatedBodyIds?.filter((id) => bodyIds.has(id)) ?? [];
  return {
    evaluation,
    evaluationPending: false,
    evaluationError: null,
    selection: formerIfSame(
      selection,
      selection.flatMap((item) => remap(item) ?? []),
    ),
    hover: state.hover && remap(state.hover),
    // Isolating nothing would leave the view empty.
    isolatedBodyIds: isolatedBodyIds && isolated.length > 0 ? formerIfSame(isolatedBodyIds, isolated) : null,
  } satisfies Partial<DocumentFields>;
}

const activeList = (runtime: DocumentRuntime): readonly FeatureRecord[] => {
  const { features, rollbackBefore } = runtime.get();
  return activeFeatures(features, rollbackBefore);
};
