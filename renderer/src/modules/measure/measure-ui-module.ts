import type { UiModule } from "#interface/ui-modules/ui-module.ts";

export const measureUiModule: UiModule = {
  id: "measure",
};
