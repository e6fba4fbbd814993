/*
 * Registers the shell's own panels, together with the datums and click handling for reference
 * repair in the viewport. The items and history panels open by flags in the UI state, whereas the
 * two overlay entries carry no isOpen test here. Datums and clicks both depend on
 * referenceRepairStore, which ties what is drawn to what can be picked.
 */
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { HistoryPanel } from "./history/history-panel.tsx";
import { ItemsPanel } from "./items/items-panel.tsx";
import { MergeHistoryDialog } from "./merge-history/merge-history-dialog.tsx";
import { ReferenceRepairCard } from "./repair/reference-repair-card.tsx";
import { applyReferenceRepair } from "./repair/repair-actions.ts";
import { referenceRepairDatums } from "./repair/repair-datums.ts";
import { referenceRepairStore } from "./repair/repair-store.ts";

/** The workbench's own panels and view extensions; installed after all other modules. */
export const shellUiModule: UiModule = {
  id: "shell-ui",
  panels: [
    { id: "items", slot: "rightStack", order: 0, isOpen: ({ panels }) => panels.items, component: ItemsPanel },
    { id: "history", slot: "rightStack", order: 100, isOpen: ({ panels }) => panels.history, component: HistoryPanel },
    { id: "referenceRepair", slot: "overlay", order: 300, component: ReferenceRepairCard },
    { id: "mergeHistory", slot: "overlay", order: 310, component: MergeHistoryDialog },
  ],
  viewportDatums: [{ id: "shell.fix", datums: referenceRepairDatums, subscribe: referenceRepairStore.subscribe }],
  viewportClicks: [
    {
      id: "shell.fix",
      order: 300,
      // Without a repair session it returns false and does nothing. During one it returns true
      // even when the click hit no item, and the repair is started without waiting for it to
      // finish.
      click({ item }) {
        if (!referenceRepairStore.getState().session) return false;
        if (item) void applyReferenceRepair(item);
        return true;
      },
    },
  ],
};
