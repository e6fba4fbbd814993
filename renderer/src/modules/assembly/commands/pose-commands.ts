/*
 * Offers what can be done with the live pose of the assembly: write it into the model, drop it, or
 * show and hide the panel with its sliders. Applying and resetting both need a posed assembly, but
 * only applying needs the kernel.
 */
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { isPosed, resetPose } from "#store/assembly/live-pose.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";

import { applyLivePose } from "../apply-pose/apply-live-pose.ts";
import { isJointsPanelOpen, setJointsPanelOpen } from "../joints-panel-slice.ts";
import { runAssemblyEdit } from "../run-assembly-edit.ts";

const OF_VIEW = { group: "view", effect: "view", adaptive: false } as const;

export const POSE_COMMANDS: readonly Command[] = [
  {
    id: "assembly.applyPose",
    label: "Apply Pose",
    group: "tools",
    keywords: ["apply pose", "bake pose", "move to pose", "pose to geometry"],
    // The pose is tested first, so at rest the user is told to pose the assembly even while the
    // kernel is unavailable.
    availability: (state) =>
      isPosed()
        ? (kernelUnavailable(state) ?? ENABLED)
        : { enabled: false, reason: "Pose the assembly first (Joints panel sliders)." },
    run: () => void runAssemblyEdit(applyLivePose),
  },
  {
    ...OF_VIEW,
    id: "assembly.jointsPanel",
    label: "Joints",
    keywords: ["joints panel", "assembly", "components", "poses", "mechanism", "kinematics", "bom"],
    checked: isJointsPanelOpen,
    availability: () => ENABLED,
    // One command both opens and closes: it sets the opposite of what the given state says.
    run: (state) => setJointsPanelOpen(!isJointsPanelOpen(state)),
  },
  {
    ...OF_VIEW,
    id: "assembly.resetPose",
    label: "Reset Pose",
    keywords: ["rest", "zero pose", "as modelled"],
    availability: () => availableIf(isPosed(), "The assembly is at rest."),
    run: resetPose,
  },
];
