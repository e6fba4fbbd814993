import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { getPose } from "#store/assembly/live-pose.ts";
import { doOrExplain, notify } from "#store/notices.ts";

import { commitMotionStudy, currentStudies } from "./commit-motion.ts";
import { MotionEditError } from "./motion-errors.ts";
import { currentMotionStudy, motionPlayerStore, openMotionStudy } from "./player.ts";
import { createMotionStudy, DEFAULT_DURATION, defaultStudyTracks, recordStudyKeys } from "./study-edits.ts";

/** An edit by the user, who is told when it is refused. */
export const runMotionEdit = (action: () => void): void => void doOrExplain(MotionEditError, action);

export const createNextMotionStudy = (): void =>
  runMotionEdit(() => {
    const tracks = defaultStudyTracks(currentAssembly(), DEFAULT_DURATION);
    openMotionStudy(commitMotionStudy(createMotionStudy(currentStudies(), { loop: true, tracks })).id);
  });

export const recordMotionKey = (): void =>
  runMotionEdit(() => {
    const study = currentMotionStudy();
    if (!study) return;
    const { time } = motionPlayerStore.getState();
    commitMotionStudy(recordStudyKeys(study, time, getPose().values));
    notify(`Key recorded at ${time.toFixed(2)} s`);
  });

export function openFirstStudy(): void {
  const [first] = currentStudies();
  if (first && !currentMotionStudy()) openMotionStudy(first.id);
}
