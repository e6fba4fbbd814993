import { clampDofValues, setDofValue, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, backDrivenDofs, dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { studyPoseValues } from "#foundation/model/motion/evaluate-study.ts";
import { findMotionStudy, motionKeyTimes, type MotionStudy } from "#foundation/model/motion/motion-study.ts";

import { setDofLimits } from "../dof-limits.ts";
import { MotionSweepError } from "../motion-errors.ts";

import { MAX_CUTS, refuseLongSweep } from "./cuts.ts";

export interface MotionChoice {
  /** One of these two. */
  readonly dof?: string;
  readonly study?: string;
  readonly from?: number;
  readonly to?: number;
  /** Of what is not swept. */
  readonly base?: DofValues;
}

/** A degree of freedom over a range, or a study over its time. */
export interface SweptMotion {
  readonly label: string;
  readonly unit: "deg" | "mm" | "s" | "";
  readonly from: number;
  readonly to: number;
  /** To be asked for the poses: its limits don't hold back what is swept. */
  readonly context: BodyTransformContext;
  readonly valuesAt: (value: number) => DofValues;
  /** Where the motion may change abruptly, also outside the range. */
  readonly keys: readonly number[];
  readonly hasFormulas: boolean;
}

export function sweptMotion({ dof, study, ...range }: MotionChoice, context: BodyTransformContext): SweptMotion {
  const motion =
    dof === undefined
      ? study !== undefined && overStudy(study, range, context)
      : study === undefined && overDof(dof, range, context);
  if (!motion) throw new MotionSweepError("Give either a DOF (dof) or a motion study (study)");
  if (motion.from === motion.to) throw new MotionSweepError("from and to are the same value");
  return motion;
}

/** With the start and the end of each round that the times from `first` to `last` touch. */
function keyTimesOfRounds(study: MotionStudy, first: number, last: number): readonly number[] {
  const { duration, loop } = study;
  const times = [0, ...motionKeyTimes(study).filter((t) => t < duration), duration];
  if (!loop) return times;
  const firstRound = Math.max(0, Math.floor(first / duration));
  const rounds = Math.max(1, Math.ceil(last / duration) - firstRound);
  if (rounds * times.length > MAX_CUTS) refuseLongSweep();
  return Array.from({ length: rounds }, (_, round) => times.map((t) => (firstRound + round) * duration + t)).flat();
}

function overStudy(ref: string, range: MotionChoice, context: BodyTransformContext): SweptMotion {
  const { assembly, motionStudies } = context.assemblyDocument;
  const study = findMotionStudy(motionStudies, ref);
  if (!study) throw new MotionSweepError(`No motion study "${ref}"`, "notFound");
  // Its tracks outlive their joints; standing still would be proven clear.
  const driven = study.tracks.map(({ dof }) => dof);
  if (driven.length > 0 && !driven.some((id) => dofsById(assembly).has(id))) {
    throw new MotionSweepError(`The study moves nothing: no DOF "${driven.join('", "')}"`, "notFound");
  }
  const { from = 0, to = study.duration, base } = range;
  return {
    label: study.name,
    unit: "s",
    from,
    to,
    context,
    valuesAt(t) {
      const pose = studyPoseValues(study, t, context.parameters, assembly, base);
      if ("problem" in pose) throw new MotionSweepError(pose.problem);
      return pose.values;
    },
    keys: keyTimesOfRounds(study, Math.min(from, to), Math.max(from, to)),
    hasFormulas: study.tracks.some((track) => "expr" in track),
  };
}

function overDof(id: string, range: MotionChoice, context: BodyTransformContext): SweptMotion {
  const stored = context.assemblyDocument.assembly;
  const dof = dofsById(stored).get(id);
  if (!dof) {
    const ids = assemblyDofs(stored).map((other) => other.id);
    const known = ids.length > 0 ? `DOFs: ${ids.join(", ")}` : "the assembly has no joints";
    throw new MotionSweepError(`No DOF "${id}" (${known})`, "notFound");
  }
  const whole = dof.limits ?? (dof.unit === "deg" ? [0, 360] : []);
  const { from = whole[0], to = whole[1] } = range;
  if (from === undefined || to === undefined) {
    throw new MotionSweepError(`"${id}" has no limits: give from and to (${dof.unit || "value"})`);
  }
  // A joint that one coupling drives is moved by that coupling, so those are the limits to lift.
  const assembly = setDofLimits(stored, backDrivenDofs(stored).get(id)?.couplingId ?? id, [-Infinity, Infinity]);
  const base = clampDofValues(stored, range.base ?? {});
  return {
    label: id,
    unit: dof.unit,
    from,
    to,
    context: { ...context, assemblyDocument: { ...context.assemblyDocument, assembly } },
    valuesAt: (value) => setDofValue(assembly, base, id, value),
    keys: [],
    hasFormulas: false,
  };
}
