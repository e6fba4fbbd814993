import type { UiModule } from "#interface/ui-modules/ui-module.ts";

export const displayUiModule: UiModule = { id: "display" };
