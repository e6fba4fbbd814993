/*
 * Moves the zero of an assembly's degrees of freedom to a given set of rest values. The rest value
 * is subtracted from joint limits, coupling limits, saved poses and motion tracks alike, because
 * they all count from the same zero and would disagree if one were left out. The input records are
 * not changed: new ones are built where something shifts.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { roundStepValue } from "#foundation/geometry/rotation-angles.ts";
import type {
  AssemblyCoupling,
  AssemblyDocument,
  AssemblyJoint,
  AssemblyPose,
  JointLimits,
  Range,
} from "#foundation/model/assembly/assembly-document.ts";
import { dofValue, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { couplingLimits } from "#foundation/model/assembly/kinematics/dofs.ts";
import type { MotionStudy, MotionTrack } from "#foundation/model/motion/motion-study.ts";

/**
 * Both ends move by the same amount, so the width of the range stays, apart from rounding.
 */
const shifted = ([lo, hi]: Range, rest: number): Range => [roundStepValue(lo - rest), roundStepValue(hi - rest)];

/**
 * A cylindrical joint has two values, kept under the joint's id with `.turn` or `.travel` added; a
 * single value goes by the id alone. Each range must be shifted by its own one.
 */
function shiftedJoint(joint: AssemblyJoint, rest: DofValues): AssemblyJoint {
  const { id, limits = {} } = joint;
  const next: JointLimits = {
    ...limits,
    ...(limits.value && { value: shifted(limits.value, dofValue(rest, id)) }),
    ...(limits.turn && { turn: shifted(limits.turn, dofValue(rest, `${id}.turn`)) }),
    ...(limits.travel && { travel: shifted(limits.travel, dofValue(rest, `${id}.travel`)) }),
  };
  // A joint without limits is returned as it is, so it does not gain an empty `limits` record.
  return joint.limits ? { ...joint, limits: next } : joint;
}

/**
 * At a rest of 0 the record is kept and default limits stay unwritten. Otherwise the default range
 * has to be written out, since it would no longer lie in the same place: 0 to 1 at a rest of 0.25
 * becomes -0.25 to 0.75.
 */
function shiftedCoupling(coupling: AssemblyCoupling, rest: DofValues): AssemblyCoupling {
  const value = dofValue(rest, coupling.id);
  return value === 0 ? coupling : { ...coupling, limits: shifted(couplingLimits(coupling), value) };
}

/** What a pose doesn't name stood at 0. */
function shiftedPose(pose: AssemblyPose, rest: DofValues): AssemblyPose {
  // The ids of the rest are needed too: a pose that leaves out a hinge now resting at 90 must name
  // it at -90 to stay where it was.
  const ids = new Set([...Object.keys(pose.values), ...Object.keys(rest)]);
  const values = Array.from(ids, (id) => [id, roundStepValue(dofValue(pose.values, id) - dofValue(rest, id))] as const);
  // A value of 0 is dropped, as leaving the name out means the same.
  return { ...pose, values: Object.fromEntries(values.filter(([, value]) => value !== 0)) };
}

/**
 * A track has either keys or a formula. Keys are shifted one by one, while a formula is extended
 * as text.
 */
function shiftedTrack(track: MotionTrack, rest: DofValues): MotionTrack {
  const value = dofValue(rest, track.dof);
  if (value === 0) return track;
  if ("keys" in track) {
    return { ...track, keys: track.keys.map((key) => ({ ...key, value: roundStepValue(key.value - value) })) };
  }
  // The sign is chosen apart from the number, so a rest of -2.5 turns `t` into `t + 2.5` and not
  // into `t - -2.5`.
  return { ...track, expr: `${track.expr} ${value < 0 ? "+" : "-"} ${roundStepValue(Math.abs(value))}` };
}

/**
 * Keeps the same study record when no track changed, which in turn lets the caller's `mapChanged`
 * see that study as unchanged.
 */
function shiftedStudy(study: MotionStudy, rest: DofValues): MotionStudy {
  const tracks = mapChanged(study.tracks, (track) => shiftedTrack(track, rest));
  return tracks === study.tracks ? study : { ...study, tracks };
}

/** Once these values are the new zero, limits, saved poses and studies still mean the same places in space. */
export function countFromRest(document: AssemblyDocument, rest: DofValues): AssemblyDocument {
  const { assembly, motionStudies } = document;
  const { joints, couplings, poses } = assembly;
  return {
    ...document,
    assembly: {
      ...assembly,
      joints: joints.map((joint) => shiftedJoint(joint, rest)),
      couplings: couplings.map((coupling) => shiftedCoupling(coupling, rest)),
      poses: poses.map((pose) => shiftedPose(pose, rest)),
    },
    motionStudies: mapChanged(motionStudies, (study) => shiftedStudy(study, rest)),
  };
}
