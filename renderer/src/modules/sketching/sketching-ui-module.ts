import type { UiModule } from "#interface/ui-modules/ui-module.ts";

/** Sketch mode, and sketches in the History. */
export const sketchingUiModule: UiModule = {
  id: "sketching",
};
