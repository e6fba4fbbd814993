/*
 * Carries out the user's edits to studies: each action computes a new study, commits it, and then
 * updates the player or shows a notice. A refused edit throws a `MotionEditError`, which
 * `runMotionAction` turns into an explanation, so the steps after it do not run.
 */
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { getPose } from "#store/assembly/live-pose.ts";
import { doOrExplain, notify } from "#store/notices.ts";

import { commitMotionStudy, currentStudies } from "./commit-motion.ts";
import { MotionEditError } from "./motion-errors.ts";
import { currentMotionStudy, motionPlayerStore, openMotionStudy } from "./player.ts";
import { createMotionStudy, DEFAULT_DURATION, defaultStudyTracks, recordStudyKeys } from "./study-edits.ts";

/** An edit by the user, who is told when it is refused. */
export const runMotionAction = (action: () => void): void => void doOrExplain(MotionEditError, action);

export const createNextMotionStudy = (): void =>
  runMotionAction(() => {
    const tracks = defaultStudyTracks(currentAssembly(), DEFAULT_DURATION);
    // Commits before opening, because the player looks the study up among the stored ones.
    openMotionStudy(commitMotionStudy(createMotionStudy(currentStudies(), { loop: true, tracks })).id);
  });

/** A pose names only the joints that it moves: the others that the study has keys for stand at 0, and are recorded too. */
export function poseToRecord({ tracks }: MotionStudy): DofValues {
  const dofs = dofsById(currentAssembly());
  // Tracks with a formula take no keys, and tracks whose joint is gone have nothing to record.
  const keyed = tracks.filter((track) => "keys" in track && dofs.has(track.dof));
  // The live values are spread last, so they replace the zeros.
  return { ...Object.fromEntries(keyed.map(({ dof }) => [dof, 0])), ...getPose().values };
}

export const recordMotionKey = (): void =>
  runMotionAction(() => {
    const study = currentMotionStudy();
    if (!study) return;
    const { time } = motionPlayerStore.getState();
    commitMotionStudy(recordStudyKeys(study, time, poseToRecord(study)));
    notify(`Key recorded at ${time.toFixed(2)} s`);
  });

export function openFirstStudy(): void {
  const [first] = currentStudies();
  // Leaves a study that is already open as it is, with its time.
  if (first && !currentMotionStudy()) openMotionStudy(first.id);
}
