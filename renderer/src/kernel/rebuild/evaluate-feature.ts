/*
 * Applies one step to the model. The record first goes through leaveOutCopies, and what comes back
 * is handed to the evaluator for its kind, together with the shared state that evaluators work on.
 * The table of core kinds is asked first, then the registry of modules. Nothing is caught here, so
 * a failing evaluator is the caller's to deal with.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { evaluateImportStep } from "#kernel/exchange/evaluate-import-step.ts";
import { evaluateMeshSolid } from "#kernel/exchange/mesh-solid/evaluate-mesh-solid.ts";
import { evaluateBoolean } from "#kernel/features/boolean.ts";
import { evaluateExtrude } from "#kernel/features/extrude/evaluate-extrude.ts";
import { evaluateFilletChamfer } from "#kernel/features/fillet/evaluate-fillet-chamfer.ts";
import { evaluateMove } from "#kernel/features/move.ts";
import { evaluateSetAppearance } from "#kernel/features/set-appearance.ts";
import { evaluateShell } from "#kernel/features/shell/evaluate-shell.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { evaluateByKind } from "#kernel/model/evaluator-registry.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";
import { leaveOutCopies } from "#kernel/references/leave-out-copies.ts";
import { evaluateSketchFeature } from "#kernel/sketches/evaluate-sketch.ts";

/** The kinds that the kernel evaluates itself; modules register theirs. */
const CORE_EVALUATORS: ReadonlyMap<string, FeatureEvaluator> = new Map<string, FeatureEvaluator>([
  ["sketch", evaluateSketchFeature],
  ["extrude", evaluateExtrude],
  ["boolean", evaluateBoolean],
  ["fillet", evaluateFilletChamfer],
  ["chamfer", evaluateFilletChamfer],
  ["shell", evaluateShell],
  ["move", evaluateMove],
  ["setAppearance", evaluateSetAppearance],
  ["importStep", evaluateImportStep],
  ["meshSolid", evaluateMeshSolid],
]);

export function evaluateFeature(
  feature: FeatureRecord,
  state: EvaluationState,
  context: KernelContext,
): void | Promise<void> {
  // A core kind wins over a registered one of the same name, since evaluateByKind is taken only
  // when the table has no entry.
  const evaluate = CORE_EVALUATORS.get(feature.kind) ?? evaluateByKind;
  const present = leaveOutCopies(feature, state, context);
  // Without a record left there is nothing to evaluate, and the step counts as done. A promise is
  // passed on as it is, so callers have to await the answer.
  return present && evaluate(present, state, context);
}
