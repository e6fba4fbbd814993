/*
 * Offers the motion sweep as a kind of document check. `evaluate` turns the check's parameters
 * into sweep options, runs the sweep within a time budget, and `outcomeOf` words the report as a
 * pass, a failure with its place in the model, or an error. The check kind adds what surrounds a
 * run: parameter rules, a description, a fingerprint of the inputs and starting values taken from
 * the motion bar.
 */
import {
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { vecMix } from "#foundation/basics/math/vec3.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { resolveJointAxes } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { dofName } from "#foundation/model/assembly/kinematics/dof-name.ts";
import { findMotionStudy } from "#foundation/model/motion/motion-study.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import type { BodyNames, CheckKind, CheckParams, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkError, type CheckOutcome } from "#store/checks/check-outcome.ts";
import { formatMeasure, millimetres } from "#store/checks/check-ranges.ts";
import { checkedPlacement } from "#store/checks/checked-placement.ts";
import { withinBudget } from "#store/checks/within-budget.ts";

import { currentStudies } from "./commit-motion.ts";
import { motionCheckStore, motionOfTarget, usableTarget } from "./motion-check-store.ts";
import { MotionSweepError } from "./motion-errors.ts";
import { sweepOptionsOf } from "./sweep-params.ts";
import { sweepMotionClearance, truncatedText, type MotionSweepReport } from "./sweep/sweep-motion.ts";

/**
 * The order of the cases matters. A collision counts even if the sweep was cut short afterwards,
 * whereas a cancelled or truncated sweep without one has not covered the range and must not pass.
 */
function outcomeOf(report: MotionSweepReport, bodyName: BodyNames, sampleEvery: number | undefined): CheckOutcome {
  const { label, unit, from, to, minClearance: min, step, firstViolation, lowerBound, minDistance } = report;
  const measured = { unit: "mm", expected: { min } };
  if (firstViolation) {
    const { a, b, relation, distance, lastClear, pointA, pointB } = firstViolation;
    const at = `at ${formatMeasure(firstViolation.at, unit)}`;
    // Here `clear` means apart but nearer than the required gap.
    const what = { overlap: "collide", contact: "touch", clear: `come within ${millimetres(distance)}` }[relation];
    // A null `lastClear` says that the sweep had no clear pose before this one.
    const before = lastClear === null ? "already at the start" : `clear up to ${formatMeasure(lastClear, unit)}`;
    // Overlapping bodies have no gap to draw, so the point midway between the two found ones is
    // marked; otherwise the segment shows the gap itself.
    const place =
      relation === "overlap"
        ? { point: vecMix(pointA, pointB, 0.5), label: at }
        : { segment: [pointA, pointB] as const, label: `${millimetres(distance)} ${at}` };
    const message = `${bodyName(a)} ↔ ${bodyName(b)} ${what} ${at} of ${label} (${before})`;
    return { status: "fail", value: distance, ...measured, message, locations: [{ bodyIds: [a, b], ...place }] };
  }
  if (report.cancelled) return checkError(`Not finished within the time budget (${report.exactCalls} kernel samples).`);
  if (report.truncated) return checkError(truncatedText(report));
  const spacing = sampleEvery === undefined ? "" : ` or ${formatMeasure(sampleEvery, unit)}`;
  const how = report.proven ? "proven" : `sampled every ≤ ${millimetres(step)} of travel${spacing}`;
  const range = `${formatMeasure(from, unit)}…${formatMeasure(to, unit)}`;
  // A pass vouches for the required gap at least, and for more if the bound is higher: with a
  // `min` of 0.2 and a bound of 0.35 it reads ≥ 0.35, and without a bound ≥ 0.2.
  const message = `Clear over ${range} of ${label}: ≥ ${millimetres(Math.max(min, lowerBound ?? 0))} (${how})`;
  // Prefers the bound, which speaks for the range, to the smallest distance met.
  return { status: "pass", value: lowerBound ?? minDistance, ...measured, message };
}

async function evaluate(params: CheckParams, run: CheckRunContext): Promise<CheckOutcome> {
  const { kernel, features, bodyName } = run;
  if (!kernel) return checkError("Needs the CAD kernel.");
  try {
    const context = checkedPlacement(run);
    // The check calls the gap `min`, the sweep `minClearance`. `pose` and `bodyIds` are blanked so
    // that parameters of those names have no effect here.
    const options = sweepOptionsOf({ ...params, minClearance: params.min, pose: undefined, bodyIds: undefined });
    // The signal is how the time budget ends the sweep; the report then comes back marked as
    // cancelled and `outcomeOf` words it.
    const report = await withinBudget(run, (signal) =>
      sweepMotionClearance(options, { context, features, kernel, signal }),
    );
    const { from, to, unit, proven, lowerBound, minDistance, exactCalls, firstViolation } = report;
    const details = { from, to, unit, proven, lowerBound, minDistance, exactCalls, firstViolation };
    // Named after the assembly being checked, which need not be the one on screen.
    const label = options.dof === undefined ? report.label : dofName(context.assemblyDocument.assembly, options.dof);
    return { ...outcomeOf({ ...report, label }, bodyName, options.sampleEvery), details };
  } catch (error) {
    // These are expected refusals whose text is fit for the user. Anything else is passed on as a
    // real failure.
    if (error instanceof MotionSweepError) return checkError(error.message);
    throw error;
  }
}

export const motionClearanceCheck: CheckKind = {
  kind: "motionClearance",
  module: "motion",
  label: "Clearance over motion",
  hint: "A mechanism keeps its gap over a joint’s whole range or a motion study.",
  summary:
    'Sweeps one DOF (`dof`: joint id, "{id}.turn" / "{id}.travel", coupling id) over `from` … `to` (default its limits; a turn without limits 0 … 360°) or a `study` over its time, and fails at the first pose where two bodies touch, overlap or come closer than `min` mm. Intervals are proven by bounds and exact kernel distances; `step` (mm of travel) is the finest sampling, `sampleEvery` (parameter units) a coarser one for long screw engagements.',
  paramsSchema: objectSchema(
    {
      dof: nonEmptyStringSchema,
      study: nonEmptyStringSchema,
      from: numberSchema,
      to: numberSchema,
      min: { type: "number", minimum: 0, description: "Smallest allowed gap, mm (0: contact fails)." },
      step: { ...positiveNumberSchema, description: "Finest relative travel between samples, mm." },
      sampleEvery: positiveNumberSchema,
    },
    ["min"],
  ),
  problem({ dof, study, from, to }) {
    // Equal means both or neither was given, and the sweep needs exactly one.
    if (isString(dof) === isString(study)) return "give either dof or study";
    // Two equal ends leave no motion to sweep. With `from` left out there is nothing to compare.
    return from !== undefined && from === to ? "from and to are the same value" : null;
  },
  // Falls back to the raw id when the study no longer exists.
  describe: ({ dof, study, min }) =>
    `Clearance over ${isString(study) ? `study ${findMotionStudy(currentStudies(), study)?.name ?? study}` : dofName(currentAssembly(), String(dof))} ≥ ${millimetres(Number(min))}`,
  dependsOn: () => null,
  // Gathers what the result depends on besides the bodies, so that a stored result can be told
  // from one for other inputs.
  fingerprint({ study }, run) {
    const context = checkedPlacement(run);
    const { assembly, motionStudies } = context.assemblyDocument;
    // Stays undefined for a single degree of freedom, and the parameters are then left out below,
    // so changing one does not outdate such a check by itself.
    const played = isString(study) ? findMotionStudy(motionStudies, study) : undefined;
    // Formulas read parameters, and an axis may lie on a sketch: neither need change a body.
    const axes = [...resolveJointAxes(assembly, context).axes];
    // Maps are spread into arrays first, since `JSON.stringify` writes a Map as an empty object.
    return JSON.stringify([assembly, played, context.items.parent, played && [...context.parameters], axes]);
  },
  cost: "kernel",
  /** Over what the motion bar would check. */
  fromSelection() {
    const target = usableTarget();
    // A string in place of parameters tells the user why there is nothing to start from.
    if (!target) return "Add a joint first: the check moves the joints.";
    // Carries no range, so the check starts with the sweep's defaults, and takes over the gap
    // chosen in the motion bar.
    return { ...motionOfTarget(target), min: motionCheckStore.getState().minClearance };
  },
  fields: [{ key: "min", label: "Min. gap", unit: "mm", min: 0 }],
  evaluate,
};
