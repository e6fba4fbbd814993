import type { RenderMode } from "#store/document/display-modes.ts";
import { createStore } from "#store/observable.ts";

/** The id of the overlay panel that shows the colour dialog. */
export const COLOUR_DIALOG_PANEL = "colour";

export type VisualizationTab = "materials" | "environment";

interface ViewDialogs {
  /** The bodies whose colour is being chosen. */
  readonly colourDialogBodyIds: readonly string[] | null;
  readonly exportImageOpen: boolean;
  /** The picture is a clean one, with the depth of field of the environment. */
  readonly captureMode: boolean;
  readonly visualizationOpen: boolean;
  readonly visualizationTab: VisualizationTab;
  /** How the model was displayed before. */
  readonly modeBeforeVisualization: RenderMode | null;
  setColourDialog(bodyIds: readonly string[] | null): void;
  setExportImageOpen(open: boolean, capture?: boolean): void;
  /** Without a tab the last one comes up. */
  setVisualization(open: boolean, tab?: VisualizationTab): void;
}

/** The dialogs that commands of the view open. */
export const viewDialogStore = createStore<ViewDialogs>((set, get) => ({
  colourDialogBodyIds: null,
  exportImageOpen: false,
  captureMode: false,
  visualizationOpen: false,
  visualizationTab: "materials",
  modeBeforeVisualization: null,
  setColourDialog: (colourDialogBodyIds) => set({ colourDialogBodyIds }),
  setExportImageOpen: (open, capture = false) => set({ exportImageOpen: open, captureMode: open && capture }),
  setVisualization: (open, tab = get().visualizationTab) => set({ visualizationOpen: open, visualizationTab: tab }),
}));
