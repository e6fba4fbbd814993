import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { rewriteSketchDimensionRefs } from "#foundation/model/parameters/dimension-renames.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";
import { notify } from "#store/notices.ts";

import { changedHistory, recordStep, type DocumentRuntime } from "./document-runtime.ts";
import type { HistorySnapshot } from "./document-state.ts";
import { endPreview } from "./evaluation/tool-preview.ts";
import { parameterValues } from "./parameter-values.ts";
import { refusedByLease } from "./refused-by-lease.ts";
import { replaceDocument } from "./replace-document.ts";

export interface FeatureCommit {
  /** Absent leaves the selection alone. */
  readonly selection?: readonly SelectionItem[] | undefined;
  readonly parameters?: readonly Parameter[] | undefined;
  /** What refers to the steps and their bodies, when it changes along with them. */
  readonly dependents?: Partial<Pick<HistorySnapshot, "checks" | "assemblyDocument">> | undefined;
  /** Moves the rollback bar to the end. */
  readonly clearsRollback?: boolean;
  /** Formulas have the new names already; renaming twice would undo a swap of two. */
  readonly followsRenames?: boolean;
  /** The evaluation of the steps that will be active, when it is known already. */
  readonly result?: EvaluationResult | undefined;
}

/** The one way in which a change of the steps becomes a step of undo; it ends the running tool. */
export function commitFeatures(
  runtime: DocumentRuntime,
  features: readonly FeatureRecord[],
  { selection, parameters, dependents, clearsRollback = false, followsRenames = false, result }: FeatureCommit = {},
): void {
  if (refusedByLease()) return;
  const state = runtime.get();
  recordStep(runtime);
  endPreview(runtime);

  const next = clearsRollback ? features : placeBeforeBar(state.features, state.rollbackBefore, features);
  const placed = followModel(next, state, tellLacking);
  const values = parameterValues(parameters ?? state.parameters);
  const committed = rewriteSketchDimensionRefs(followsRenames ? placed : state.features, placed, values);
  const newSelection = selection && [...selection];
  if (newSelection) runtime.committedSelection = newSelection;
  replaceDocument(
    runtime,
    committed,
    {
      ...(newSelection && { selection: newSelection }),
      ...(parameters && { parameters }),
      ...dependents,
      ...(clearsRollback && { rollbackBefore: null }),
      ...changedHistory(runtime),
      activeTool: null,
    },
    committed === placed ? result : undefined,
  );
}

function tellLacking(labels: readonly string[]): void {
  const counts = [...groupBy(labels, (label) => label)].map(([label, { length }]) => `${length} × ${label}`);
  notify(`New copies of the pattern lack what the others have: ${counts.join(", ")}`, "warning");
}

/** Steps that were appended while the rollback bar stands in the History go before the bar, so that they take effect. */
function placeBeforeBar(
  current: readonly FeatureRecord[],
  rollbackBefore: string | null,
  next: readonly FeatureRecord[],
): readonly FeatureRecord[] {
  const at = current.findIndex(({ id }) => id === rollbackBefore);
  const isAppended = next.length > current.length && current.every((feature, index) => feature === next[index]);
  if (at < 0 || !isAppended) return next;
  return [...current.slice(0, at), ...next.slice(current.length), ...current.slice(at)];
}
