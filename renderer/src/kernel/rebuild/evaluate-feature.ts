import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { evaluateImportStep } from "../exchange/evaluate-import-step.ts";
import { evaluateMeshSolid } from "../exchange/mesh-solid/evaluate-mesh-solid.ts";
import { evaluateBoolean } from "../features/boolean.ts";
import { evaluateExtrude } from "../features/extrude/evaluate-extrude.ts";
import { evaluateFilletChamfer } from "../features/fillet/evaluate-fillet-chamfer.ts";
import { evaluateMove } from "../features/move.ts";
import { evaluateSetAppearance } from "../features/set-appearance.ts";
import { evaluateShell } from "../features/shell/evaluate-shell.ts";
import type { EvaluationState } from "../model/evaluation-state.ts";
import type { FeatureEvaluator, KernelContext } from "../model/kernel-context.ts";
import { leaveOutCopies } from "../references/leave-out-copies.ts";
import { evaluateSketchFeature } from "../sketches/evaluate-sketch.ts";

import { evaluateByKind } from "#kernel/model/evaluator-registry.ts";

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
  const evaluate = CORE_EVALUATORS.get(feature.kind) ?? evaluateByKind;
  const present = leaveOutCopies(feature, state, context);
  return present && evaluate(present, state, context);
}
