/*
 * Hangs the print panel, STL dialog, pick hint, mode button and viewport overlay into the
 * interface; it is a plain table without logic. The STL dialog's id, "print", is the one that the
 * export command gives as its panel.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { printOverlay } from "./ui/overlay/print-overlay.ts";
import { PrintabilityPanel } from "./ui/panel/printability-panel.tsx";
import { PlacePickHint } from "./ui/place-pick-hint.tsx";
import { PrintModeButton } from "./ui/print-mode-button.tsx";
import { StlExportDialog } from "./ui/stl-dialog.tsx";

export const printUiModule: UiModule = {
  id: "print",
  panels: [
    { id: "print.panel", slot: "rightStack", order: 5, component: PrintabilityPanel },
    { id: "print", slot: "overlay", order: 100, component: StlExportDialog },
    { id: "print.pickHint", slot: "notices", order: 100, component: PlacePickHint },
  ],
  modeButtons: [{ id: "print", order: 100, label: "Print", component: PrintModeButton }],
  viewportOverlays: [printOverlay],
};
