import type { UiModule } from "#interface/ui-modules/ui-module.ts";

export const canvasUiModule: UiModule = { id: "canvas" };
