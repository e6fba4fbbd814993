/*
 * Ties the visible parts of measuring to their slots in the interface: two panels, overlays in and
 * above the view, the click handler for points and the icons, which are keyed by command id.
 */
import Crosshair from "lucide-react/icons/crosshair";
import GitCompare from "lucide-react/icons/git-compare";
import Pin from "lucide-react/icons/pin";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { COMPARE_PANEL } from "./compare/compare-store.ts";
import { compareHeatOverlay } from "./compare/heat/heat-overlay.ts";
import { CompareMeshPanel } from "./compare/panel/compare-panel.tsx";
import { MeasureOverlay } from "./overlay/measure-overlay.tsx";
import { measurePointsClick } from "./overlay/points-click.ts";
import { MeasurePanel } from "./panel/measure-panel.tsx";

export const measureUiModule: UiModule = {
  id: "measure",
  panels: [
    {
      id: "measure",
      slot: "overlay",
      order: 200,
      // Follows the same view-state flag whose switching off ends point placing in the core
      // module. The compare panel sets no such condition here.
      isOpen: ({ viewState }) => viewState.measureEnabled,
      component: MeasurePanel,
    },
    { id: COMPARE_PANEL, slot: "rightStack", order: 60, component: CompareMeshPanel },
  ],
  viewportOverlays: [compareHeatOverlay],
  viewportDomOverlays: [{ id: "measure", order: 20, component: MeasureOverlay }],
  viewportClicks: [measurePointsClick],
  commandIcons: { "modes.measurePin": Pin, "modes.measurePoints": Crosshair, "tools.compareMesh": GitCompare },
};
