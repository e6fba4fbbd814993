/*
 * Puts the printers' dialogs into the overlay slot and the slice result into the right stack. The
 * two slicing dialogs and the card render nothing until the slice store says that they are open.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { BambuConnectDialog } from "./ui/bambu-connect-dialog.tsx";
import { SliceDialog } from "./ui/slice-dialog.tsx";
import { SliceResultCard } from "./ui/slice-result-card.tsx";
import { SlicersDialog } from "./ui/slicers-dialog.tsx";

export const printersUiModule: UiModule = {
  id: "printers",
  panels: [
    { id: "slicers", slot: "overlay", order: 110, component: SlicersDialog },
    { id: "printers.slice", slot: "overlay", order: 111, component: SliceDialog },
    { id: "printers.bambuConnect", slot: "overlay", order: 112, component: BambuConnectDialog },
    { id: "printers.sliceCard", slot: "rightStack", order: 6, component: SliceResultCard },
  ],
};
