/*
 * Places the motion dock and the joint handles in the interface and gives the motion commands
 * their icons. The icons are keyed by plain command ids that nothing here checks, so a command
 * that is renamed must be renamed here too.
 */
import DiamondPlus from "lucide-react/icons/diamond-plus";
import Film from "lucide-react/icons/film";
import MoveHorizontal from "lucide-react/icons/move-horizontal";
import Play from "lucide-react/icons/play";
import Radar from "lucide-react/icons/radar";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { MotionDock } from "./dock/motion-dock.tsx";
import { JointHandlesOverlay } from "./handles/joint-handles-overlay.tsx";

export const motionUiModule: UiModule = {
  id: "motion",
  panels: [{ id: "motion.bar", slot: "overlay", order: 30, component: MotionDock }],
  viewportDomOverlays: [{ id: "motion.jointHandles", order: 170, component: JointHandlesOverlay }],
  commandIcons: {
    "motion.study": Film,
    "motion.play": Play,
    "motion.recordKey": DiamondPlus,
    "motion.check": Radar,
    "motion.findLimits": MoveHorizontal,
  },
};
