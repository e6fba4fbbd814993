/*
 * Lists the motion commands: opening a study, playing, recording a key, checking clearance and
 * finding limits. Availability, checked state and actions read the assembly document or the motion
 * stores when they are called, so nothing is cached here. The actions hand the work over to the
 * player, the study actions and the clearance check.
 */
import { dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { getPose } from "#store/assembly/live-pose.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";

import {
  firstJointTarget,
  motionCheckStore,
  openMotionBar,
  openMotionCheck,
  runFindLimits,
} from "./motion-check-store.ts";
import { currentMotionStudy, motionPlayerStore, setMotionPlaying } from "./player.ts";
import { createNextMotionStudy, openFirstStudy, recordMotionKey } from "./study-actions.ts";

const NO_STUDY = "Open a motion study first (Motion Study).";

export const MOTION_COMMANDS: readonly Command[] = [
  {
    id: "motion.study",
    label: "Motion Study",
    group: "view",
    separatorBefore: true,
    keywords: ["animation", "animate", "motion", "play", "timeline", "playbar", "kinematics", "mechanism"],
    checked: () => motionCheckStore.getState().barOpen,
    // Existing studies are enough, so they can still be opened after the last joint has gone.
    // Without any, a joint or coupling must offer a degree of freedom.
    availability: ({ assemblyDocument: { assembly, motionStudies } }) =>
      availableIf(
        motionStudies.length > 0 || dofsById(assembly).size > 0,
        "Add a joint first: a motion study moves the joints.",
      ),
    // The bar opens first, then a study is put into it: the first existing one, or a new one if
    // the list is empty.
    run({ assemblyDocument: { motionStudies } }) {
      openMotionBar();
      if (motionStudies.length > 0) openFirstStudy();
      else createNextMotionStudy();
    },
  },
  {
    id: "motion.play",
    label: "Play Motion",
    group: "view",
    adaptive: false,
    keywords: ["play", "pause", "animation"],
    checked: () => motionPlayerStore.getState().playing,
    availability: () => availableIf(currentMotionStudy() !== undefined, NO_STUDY),
    run: () => setMotionPlaying(!motionPlayerStore.getState().playing),
  },
  {
    id: "motion.recordKey",
    label: "Record Motion Key",
    group: "tools",
    adaptive: false,
    keywords: ["keyframe", "key", "record pose", "animation"],
    // The missing study is reported before the empty pose, so the user is told the first step
    // first.
    availability: () =>
      currentMotionStudy()
        ? availableIf(Object.keys(getPose().values).length > 0, "Pose a joint first.")
        : { enabled: false, reason: NO_STUDY },
    run: recordMotionKey,
  },
  {
    id: "motion.check",
    label: "Check Clearance over Motion",
    group: "tools",
    effect: "view",
    keywords: ["collision", "interference", "clearance", "sweep", "print in place", "motion check"],
    // The kernel's reason wins; the joints are looked at only when it gives none.
    availability: (state) =>
      kernelUnavailable(state) ??
      availableIf(dofsById(state.assemblyDocument.assembly).size > 0, "Add a joint first: the check moves the joints."),
    run: () => openMotionCheck(),
  },
  {
    id: "motion.findLimits",
    label: "Find Joint Limits",
    group: "tools",
    effect: "view",
    adaptive: false,
    keywords: ["limits", "range of motion", "stop", "collision", "joint limits"],
    availability: (state) => kernelUnavailable(state) ?? availableIf(firstJointTarget() !== null, "Add a joint first."),
    run() {
      openMotionCheck();
      // Limits belong to a single DOF, so a study or an empty target gives way to the first joint,
      // while a DOF that is already chosen stays. The state is read after opening, because opening
      // may change it.
      if (motionCheckStore.getState().target?.kind !== "dof") openMotionCheck(firstJointTarget());
      void runFindLimits();
    },
  },
];
