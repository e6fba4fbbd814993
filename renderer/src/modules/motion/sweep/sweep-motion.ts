/*
 * Turns the choice of a DOF or a study into a clearance sweep. `sweepMotionClearance` resolves the
 * motion, checks the options, and passes `sweepClearance` a request whose functions for poses and
 * exact gaps are already tied to the document and the kernel. What can't be swept is refused with
 * a `MotionSweepError`, also when a pose turns out to have a problem midway.
 */
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import {
  provideBodyTransforms,
  type BodyTransformContext,
  type BodyTransforms,
} from "#foundation/model/body-transforms/body-transforms.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { MotionSweepError } from "../motion-errors.ts";

import { prepareSweepBody } from "./chunks.ts";
import { cutRange } from "./cuts.ts";
import { exactGaps, type MeasuringKernel } from "./exact-gaps.ts";
import { jointCourse } from "./joint-course.ts";
import { sweepClearance } from "./sweep-clearance.ts";
import type { MotionSweepResult, SweepRequest } from "./sweep-types.ts";
import { sweptMotion, type MotionChoice, type SweptMotion } from "./swept-motion.ts";

export interface MotionSweepEnvironment extends Pick<SweepRequest, "signal" | "onProgress"> {
  readonly context: BodyTransformContext;
  /** The steps that made the context's bodies. */
  readonly features: readonly FeatureRecord[];
  readonly kernel: MeasuringKernel;
}

export interface MotionSweepOptions
  extends MotionChoice, Partial<Pick<SweepRequest, "minClearance" | "step" | "sampleEvery" | "maxExactCalls">> {
  /** All by default. */
  readonly bodyIds?: readonly string[];
}

export interface MotionSweepReport extends MotionSweepResult, Pick<SweptMotion, "label" | "unit"> {
  /** How many were considered. */
  readonly bodies: number;
}

export const DEFAULT_STEP = 0.25;
/**
 * The width to which a violation is bracketed, by the unit of the range; `jointCourse` gets the
 * same value.
 */
const TOLERANCES: Readonly<Record<SweptMotion["unit"], number>> = { deg: 0.05, s: 0.005, mm: 0.01, "": 0.01 };

export function poseSourceTransforms(values: DofValues, context: BodyTransformContext): BodyTransforms {
  const answer = provideBodyTransforms({ kind: "pose", values }, context);
  if ("problem" in answer) throw new MotionSweepError(answer.problem, "unsupported");
  return answer.transforms;
}

export async function sweepMotionClearance(
  options: MotionSweepOptions,
  { context, features, kernel, signal, onProgress }: MotionSweepEnvironment,
): Promise<MotionSweepReport> {
  const { minClearance = 0, step = DEFAULT_STEP, sampleEvery = 0, maxExactCalls = 20_000, bodyIds } = options;
  const motion = sweptMotion(options, context);
  // Written as a negation so that NaN is refused too; `minClearance < 0` would let it pass.
  if (!(minClearance >= 0)) throw new MotionSweepError("minClearance must be ≥ 0 mm");
  if (!(step > 0)) throw new MotionSweepError("The sweep step must be > 0 mm");
  const unknown = bodyIds?.filter((id) => !context.bodies.some((body) => body.id === id)) ?? [];
  if (unknown.length > 0) throw new MotionSweepError(`No body "${unknown.join('", "')}"`, "notFound");
  // Without `bodyIds` the comparison yields undefined and every body stays; an empty list keeps
  // none.
  const bodies = context.bodies.filter(({ id }) => bodyIds?.includes(id) ?? true);

  const { label, unit, from, to } = motion;
  const tolerance = TOLERANCES[unit];
  const result = await sweepClearance({
    from,
    to,
    // The motion's own context has the limits of a swept DOF lifted. With the caller's context, a
    // sweep to 90 of a joint limited to 10 would be held back there.
    posesAt: (value) => poseSourceTransforms(motion.valuesAt(value), motion.context),
    cuts: await cutRange(jointCourse(motion, tolerance), signal),
    bodies: bodies.map(prepareSweepBody),
    minClearance,
    step,
    tolerance,
    sampleEvery,
    maxExactCalls,
    exact: exactGaps(kernel, features, bodies),
    signal,
    onProgress,
  });
  return { label, unit, ...result, bodies: bodies.length };
}

/**
 * Meant for a truncated result, where the number of calls made equals the maximum.
 */
export const truncatedText = ({ exactCalls }: MotionSweepResult): string =>
  `Not finished: more than ${exactCalls} kernel samples needed.`;
