/*
 * Draws the column of buttons for the visualization workspace: leave it, go to one of its tabs, or
 * capture an image. The highlighted button follows the tab in the dialog store, so it agrees with
 * the island however the tab was changed.
 */
import Camera from "lucide-react/icons/camera";
import Check from "lucide-react/icons/check";
import Palette from "lucide-react/icons/palette";
import Sun from "lucide-react/icons/sun";
import type { ReactNode } from "react";

import { ChromeButton, ChromeGroup, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { viewDialogStore, type VisualizationTab } from "#interface/shell-ui/view-dialogs.ts";
import { useSelected } from "#store/use-selected.ts";

import { closeVisualization, openCapture, openVisualization } from "./workspace.ts";

/** In the place of the modelling tools. */
export function VisualizationTools({ labels }: { readonly labels: boolean }): ReactNode {
  const shown = useSelected(viewDialogStore, (dialogs) => dialogs.visualizationTab);
  const layout: ChromeLayout = labels ? "row" : "icon";
  // Gives both tab buttons the same props, so that the look and the spoken pressed state cannot
  // drift apart.
  const tab = (id: VisualizationTab) => ({
    layout,
    current: id === shown,
    pressed: id === shown,
    // With the workspace already open this only switches the tab; the display mode to go back to
    // is noted just on opening.
    onClick: () => openVisualization(id),
  });
  return (
    <ChromeGroup vertical data-chrome="visualization-tools">
      <ChromeButton
        icon={<Check size={18} />}
        label="Done"
        aria-label="Leave Visualization"
        tip="Back to modelling"
        tone="primary"
        layout={layout}
        onClick={closeVisualization}
      />
      <ChromeButton icon={<Palette size={18} />} label="Materials" {...tab("materials")} />
      <ChromeButton icon={<Sun size={18} />} label="Environment" {...tab("environment")} />
      <ChromeButton
        icon={<Camera size={18} />}
        label="Capture Image"
        tip="A clean image with the environment and depth of field"
        layout={layout}
        onClick={openCapture}
      />
    </ChromeGroup>
  );
}
