import { viewDialogStore, type VisualizationTab } from "#interface/shell-ui/view-dialogs.ts";
import { documentStore } from "#store/document/document-store.ts";

import { setFocusPick } from "../environment/environment-actions.ts";

/** Shows the materials at once; without a tab the last one comes up. */
export function openVisualization(tab?: VisualizationTab): void {
  const dialogs = viewDialogStore.getState();
  const document = documentStore.getState();
  if (!dialogs.visualizationOpen) {
    const { displayMode } = document.viewState;
    const isVisualized = displayMode === "visualized";
    viewDialogStore.setState({ modeBeforeVisualization: isVisualized ? null : displayMode });
    if (!isVisualized) document.setDisplayMode("visualized");
  }
  dialogs.setVisualization(true, tab);
}

/** Goes back to the mode of before, unless the user has chosen another one meanwhile. */
export function closeVisualization(): void {
  const dialogs = viewDialogStore.getState();
  const document = documentStore.getState();
  const { modeBeforeVisualization: mode } = dialogs;
  dialogs.setVisualization(false);
  viewDialogStore.setState({ modeBeforeVisualization: null });
  setFocusPick(false);
  if (mode && document.viewState.displayMode === "visualized") document.setDisplayMode(mode);
}

export const openCapture = (): void => viewDialogStore.getState().setExportImageOpen(true, true);
