/*
 * Declares the interface of display: overlay panels, the visualization workspace, handlers for
 * clicks in the viewport and icons for commands. The workspace is entered and left through the
 * same two functions that other code can call, and whether it is active is read from the dialog
 * store. However it was opened, the interface therefore follows the one flag there.
 */
import Camera from "lucide-react/icons/camera";
import ImageDown from "lucide-react/icons/image-down";
import Sparkles from "lucide-react/icons/sparkles";

import { COLOUR_DIALOG_PANEL, viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";
import { useSelected } from "#store/use-selected.ts";

import { AnalysisLegend } from "./analysis-legend.tsx";
import { ColourPanel } from "./appearance/colour-dialog.tsx";
import { focusPickClick } from "./environment/focus-pick-click.ts";
import { ExportImageDialog } from "./image-export/export-image-dialog.tsx";
import { applyRendererProbe } from "./renderer-probe.ts";
import { sectionFaceClick } from "./section/face-pick.ts";
import { SectionViewPanel } from "./section/section-panel.tsx";
import { VisualizationIsland } from "./visualization/visualization-island.tsx";
import { VisualizationTools } from "./visualization/visualization-tools.tsx";
import { closeVisualization, openVisualization } from "./visualization/workspace.ts";

/**
 * A hook, since it calls one: `useActive` has to be called by React's rules for hooks, unlike a
 * panel's `isOpen`, which is a plain function of the document state.
 */
const useVisualizationOpen = (): boolean => useSelected(viewDialogStore, ({ visualizationOpen }) => visualizationOpen);

/**
 * The keys of `commandIcons` have to equal command ids, such as "file.exportImage"; renaming a
 * command means changing its key here too.
 */
export const displayUiModule: UiModule = {
  id: "display",
  panels: [
    {
      id: "section",
      slot: "overlay",
      order: 10,
      // The section panel alone states here when it is open. The others give no condition, so it
      // isn't decided here when they show something.
      isOpen: ({ viewState }) => viewState.sectionEnabled,
      component: SectionViewPanel,
    },
    { id: "analysisLegend", slot: "overlay", order: 210, component: AnalysisLegend },
    { id: "visualization", slot: "overlay", order: 220, component: VisualizationIsland },
    { id: COLOUR_DIALOG_PANEL, slot: "overlay", order: 400, component: ColourPanel },
    { id: "exportImage", slot: "overlay", order: 410, component: ExportImageDialog },
  ],
  workspaceModes: [
    {
      id: "visualization",
      useActive: useVisualizationOpen,
      toolColumn: VisualizationTools,
      leave: closeVisualization,
      workspace: {
        label: "Visualization",
        icon: Sparkles,
        order: 10,
        description: "Materials, environment and clean images",
        enter: openVisualization,
        leave: closeVisualization,
      },
    },
  ],
  viewportClicks: [sectionFaceClick, focusPickClick],
  commandIcons: { "display.visualization": Sparkles, "display.capture": Camera, "file.exportImage": ImageDown },
  install: applyRendererProbe,
};
