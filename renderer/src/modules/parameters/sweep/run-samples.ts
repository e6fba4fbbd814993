import { errorText } from "#foundation/basics/text/error-text.ts";
import { nameById } from "#foundation/basics/values/by-id-or-name.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationOutcome } from "#kernel/client/kernel-client.ts";
import type { CheckedModel, CheckVerdict } from "#store/checks/document-check-runner.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";

import type { ParametricDocument, PlanRefusal } from "../planning/parameter-plan.ts";
import { planTrialValue } from "../planning/trial-plan.ts";

import { roundSweepValue, type SweepAxis, type SweepPlan, type SweepValues } from "./plan-sweep.ts";

interface SampleFindings {
  readonly errors: readonly { readonly featureId: string; readonly featureName: string; readonly message: string }[];
  readonly bodies: number;
  readonly volume: number;
  /** Null when they were not run. */
  readonly checks: readonly CheckVerdict[] | null;
  /** "refused": the values can't be applied; "failed": the kernel came to nothing. */
  readonly outcome: "rebuilt" | "refused" | "failed";
  /** Rebuilt, without a failing step, and every check passes. */
  readonly ok: boolean;
  readonly reason?: string;
  /** The sketch that could not be solved. */
  readonly featureId?: string;
  readonly featureName?: string;
}

export interface SweepSample extends SampleFindings {
  readonly index: number;
  readonly values: SweepValues;
  readonly nominal: boolean;
  readonly ms: number;
}

export interface SweepReport {
  readonly axes: readonly SweepAxis[];
  readonly samples: readonly SweepSample[];
  readonly passed: number;
  readonly failed: number;
  /** As planned. */
  readonly total: number;
  readonly cancelled: boolean;
  readonly checksAvailable: boolean;
}

export interface SweepRunOptions {
  readonly rollbackBefore: string | null;
  readonly signal: { readonly aborted: boolean };
  readonly evaluate: (features: readonly FeatureRecord[]) => Promise<EvaluationOutcome>;
  readonly runChecks: ((model: CheckedModel) => Promise<readonly CheckVerdict[]>) | null;
  readonly onSample?: (sample: SweepSample) => void;
}

const NOT_BUILT = { errors: [], bodies: 0, volume: 0, checks: null } as const;

/** Builds the model for one sample after the other; the document stays as it is. */
export async function runParameterSweepSamples(
  document: ParametricDocument,
  { axes, samples: planned }: SweepPlan,
  options: SweepRunOptions,
): Promise<SweepReport> {
  const samples: SweepSample[] = [];
  for (const [index, values] of planned.entries()) {
    const start = performance.now();
    // oxlint-disable-next-line no-await-in-loop -- the kernel takes one at a time
    const findings = options.signal.aborted ? null : await trySample(document, axes, values, options);
    // Cancelled checks leave out those that they did not reach, and the rest might all pass.
    if (!findings || options.signal.aborted) break;
    const nominal = axes.every((axis) => values[axis.name] === axis.nominal);
    const sample = { index, values, nominal, ...findings, ms: performance.now() - start };
    samples.push(sample);
    options.onSample?.(sample);
  }
  const passed = samples.filter(({ ok }) => ok).length;
  return {
    axes,
    samples,
    passed,
    failed: samples.length - passed,
    total: planned.length,
    cancelled: samples.length < planned.length,
    checksAvailable: options.runChecks !== null,
  };
}

/** Null when it was cancelled. */
async function trySample(
  document: ParametricDocument,
  axes: readonly SweepAxis[],
  values: SweepValues,
  { rollbackBefore, signal, evaluate, runChecks }: SweepRunOptions,
): Promise<SampleFindings | null> {
  let working = document;
  for (const { parameterId, name, nominal } of axes) {
    const value = values[name] ?? nominal;
    if (value === nominal) continue;
    // oxlint-disable-next-line no-await-in-loop -- each value goes into the document that the one before left
    const plan = await planTrialValue(working, parameterId, value);
    if (!plan.ok) return refused(plan);
    working = plan;
  }
  const features = activeFeatures(working.features, rollbackBefore);
  const outcome = await queueSweepEvaluation(async () => (signal.aborted ? null : evaluate(features)));
  if (outcome?.kind === "failed") {
    const reason = outcome.code === "kernelTimeout" ? `The CAD kernel timed out: ${outcome.message}` : outcome.message;
    return { ...NOT_BUILT, outcome: "failed", ok: false, reason };
  }
  if (outcome?.kind !== "done") return null;

  const evaluation = outcome.result;
  const errors = Object.entries(evaluation.errors).map(([featureId, message]) => ({
    featureId,
    featureName: nameById(features, featureId),
    message,
  }));
  const checks =
    (await runChecks?.({ features, parameters: working.parameters, evaluation }).catch(runnerFailed)) ?? null;
  return {
    errors,
    bodies: evaluation.bodies.length,
    volume: roundSweepValue(evaluation.bodies.reduce((sum, { volume }) => sum + (volume || 0), 0)),
    checks,
    outcome: "rebuilt",
    ok: errors.length === 0 && (checks ?? []).every(({ status }) => status === "pass"),
  };
}

function refused({ message, cause }: PlanRefusal): SampleFindings {
  const [sketch] = cause.kind === "conflicts" ? cause.conflicts : [];
  const culprit = sketch && { featureId: sketch.featureId, featureName: sketch.featureName };
  return { ...NOT_BUILT, outcome: "refused", ok: false, reason: message, ...culprit };
}

const runnerFailed = (error: unknown): readonly CheckVerdict[] => [
  { checkId: "", name: "Checks", status: "error", message: errorText(error) },
];

let lastEvaluation: Promise<unknown> = Promise.resolve();

/** The background channel has one waiting place: two sweeps take turns, or each would end the other. */
function queueSweepEvaluation<Result>(operation: () => Promise<Result>): Promise<Result> {
  const result = lastEvaluation.then(operation, operation);
  lastEvaluation = result;
  return result;
}
