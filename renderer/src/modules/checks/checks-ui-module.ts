/*
 * Connects checks to the user interface: a panel, a mode button, markers in the viewport and a
 * command icon. The panel shows while the store slice says that it is open. On install, an opener
 * is handed to the store's side, which can then bring up a check's editor without importing the
 * panel.
 */
import ListChecks from "lucide-react/icons/list-checks";

import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { setCheckEditorOpener } from "#store/checks/check-editor.ts";
import { documentStore } from "#store/document/document-store.ts";

import { checksSlice } from "./checks-slice.ts";
import { markersOverlay } from "./markers-overlay.ts";
import { ChecksModeButton } from "./panel/checks-mode-button.tsx";
import { ChecksPanel } from "./panel/checks-panel.tsx";
import { editCheck } from "./results-store.ts";

export const checksUiModule: UiModule = {
  id: "checks",
  panels: [
    {
      id: "checks",
      slot: "rightStack",
      order: 50,
      isOpen: (state) => checksSlice.of(state).checksPanelOpen,
      component: ChecksPanel,
    },
  ],
  modeButtons: [{ id: "checks", order: 110, label: "Checks", component: ChecksModeButton }],
  viewportOverlays: [markersOverlay],
  commandIcons: { "checks.panel": ListChecks },
  install: () =>
    setCheckEditorOpener((id) => {
      // Opening isn't enough, since an open panel may be folded and would hide the editor.
      checksSlice.of(documentStore.getState()).setChecksPanelOpen(true);
      setPanelCollapsed("checks", false);
      editCheck(id);
    }),
};
