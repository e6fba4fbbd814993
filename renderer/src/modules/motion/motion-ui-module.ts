import type { UiModule } from "#interface/ui-modules/ui-module.ts";

export const motionUiModule: UiModule = {
  id: "motion",
};
