import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { JointHandlesOverlay } from "./handles/joint-handles-overlay.tsx";

export const motionUiModule: UiModule = {
  id: "motion",
  viewportDomOverlays: [{ id: "motion.jointHandles", order: 170, component: JointHandlesOverlay }],
};
