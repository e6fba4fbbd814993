import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { InteropOverlay } from "./dialogs/interop-overlay.tsx";

export const interopUiModule: UiModule = {
  id: "interop",
  panels: [{ id: "interop", slot: "overlay", order: 300, component: InteropOverlay }],
};
