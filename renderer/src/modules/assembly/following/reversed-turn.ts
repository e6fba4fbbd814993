/*
 * Changes the sign of one joint's turn across an assembly document: in its limits, the gears of
 * couplings, the values of poses and the tracks of motion studies. These refer to the same turn by
 * a shared key, so they have to be changed together. The given document is not modified.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { AssemblyDocument, Range } from "#foundation/model/assembly/assembly-document.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { MOTION_LIMITS, type MotionTrack } from "#foundation/model/motion/motion-study.ts";

/**
 * The ends change places so that the lower stays first: [-30, 90] becomes [-90, 30]. Subtracting
 * from 0 keeps a zero from turning into -0, which some comparisons tell apart from 0.
 */
export const reversedRange = ([low, high]: Range): Range => [0 - high, 0 - low];

function reversedTrack(track: MotionTrack): MotionTrack {
  if ("keys" in track) return { ...track, keys: track.keys.map((key) => ({ ...key, value: 0 - key.value })) };
  // The brackets make the sign apply to the whole formula: a + b becomes -(a + b).
  const expr = `-(${track.expr})`;
  return expr.length > MOTION_LIMITS.formulaLength ? track : { ...track, expr };
}

/** Counts the turn of a cylindrical joint the other way round, while all that names it still means the same places. */
export function withTurnReversed(document: AssemblyDocument, jointId: string): AssemblyDocument {
  const dof = `${jointId}.turn`;
  // A record without this turn is returned as the same object and gains no entry for it.
  const reversedValue = (values: DofValues): DofValues =>
    Object.hasOwn(values, dof) ? { ...values, [dof]: 0 - (values[dof] ?? 0) } : values;
  const { assembly, motionStudies } = document;
  return {
    ...document,
    assembly: {
      ...assembly,
      joints: mapChanged(assembly.joints, (joint) =>
        joint.id === jointId && joint.limits?.turn
          ? { ...joint, limits: { ...joint.limits, turn: reversedRange(joint.limits.turn) } }
          : joint,
      ),
      couplings: assembly.couplings.map((coupling) => withFields(coupling, { gears: reversedValue(coupling.gears) })),
      poses: assembly.poses.map((pose) => withFields(pose, { values: reversedValue(pose.values) })),
    },
    motionStudies: mapChanged(motionStudies, (study) => {
      const tracks = mapChanged(study.tracks, (track) => (track.dof === dof ? reversedTrack(track) : track));
      return tracks === study.tracks ? study : { ...study, tracks };
    }),
  };
}
