/*
 * Shows the visualization workspace as an island with two tabs, of which only the chosen one is
 * mounted. Whether it is open and which tab is shown both live in the dialog store, so buttons
 * elsewhere can steer it.
 */
import Camera from "lucide-react/icons/camera";
import Sparkles from "lucide-react/icons/sparkles";
import type { ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Tabs } from "#interface/kit/choices/tabs.tsx";
import { Island } from "#interface/kit/panels/island.tsx";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import { useSelected } from "#store/use-selected.ts";

import { EnvironmentPanel } from "./environment-panel.tsx";
import { MaterialsPanel } from "./materials-panel.tsx";
import { closeVisualization, openCapture } from "./workspace.ts";

/**
 * Kept as literals, so that the tab handler passes on one of the two known values and not just any
 * string.
 */
const TABS = [
  { value: "materials", label: "Materials" },
  { value: "environment", label: "Environment" },
] as const;

/** The workspace for presentation: what the model is made of, and the light that it stands in. */
export function VisualizationIsland(): ReactNode {
  const isOpen = useSelected(viewDialogStore, (dialogs) => dialogs.visualizationOpen);
  const tab = useSelected(viewDialogStore, (dialogs) => dialogs.visualizationTab);
  // Closing unmounts the panel inside, which runs its cleanup, such as ending a focus pick. The
  // hooks stay above this return because they must run on each render.
  if (!isOpen) return null;
  return (
    <Island
      icon={Sparkles}
      title="Visualization"
      chrome="mode-island"
      actions={<IconButton icon={Camera} label="Capture image" tip="Capture a clean image" onClick={openCapture} />}
      bar={
        <Tabs
          aria-label="Visualization"
          value={tab}
          options={TABS}
          onChange={(next) => viewDialogStore.getState().setVisualization(true, next)}
        />
      }
      onClose={closeVisualization}
    >
      {tab === "materials" ? <MaterialsPanel /> : <EnvironmentPanel />}
    </Island>
  );
}
