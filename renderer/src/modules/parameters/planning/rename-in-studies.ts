import { renameInExpression } from "#foundation/model/expressions/rename.ts";
import { MOTION_LIMITS, type MotionStudy, type MotionTrack } from "#foundation/model/motion/motion-study.ts";

/** The same list where no formula reads the parameter; a text says why one can't follow. No new name: it is deleted. */
export function renameInStudies(
  studies: readonly MotionStudy[],
  oldName: string,
  newName: string | undefined,
): readonly MotionStudy[] | string {
  // In a study that is the time.
  if (oldName === "t") return studies;
  const follow = (track: MotionTrack): MotionTrack => {
    if (!("expr" in track)) return track;
    const expr = renameInExpression(track.expr, oldName, newName ?? "");
    return expr === track.expr ? track : { ...track, expr };
  };
  let renamed = studies;
  for (const [index, study] of studies.entries()) {
    const tracks = study.tracks.map(follow);
    if (tracks.every((track, at) => track === study.tracks[at])) continue;
    if (newName === undefined) return `"${oldName}" is used by the motion study "${study.name}"`;
    if (newName === "t") return `"t" is the time of "${study.name}", which reads this parameter`;
    if (tracks.some((track) => "expr" in track && track.expr.length > MOTION_LIMITS.formulaLength)) {
      return `A formula of "${study.name}" would be too long`;
    }
    renamed = renamed.with(index, { ...study, tracks });
  }
  return renamed;
}
