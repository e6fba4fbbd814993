import GitCompare from "lucide-react/icons/git-compare";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { COMPARE_PANEL } from "./compare/compare-store.ts";
import { compareHeatOverlay } from "./compare/heat/heat-overlay.ts";
import { CompareMeshPanel } from "./compare/panel/compare-panel.tsx";

export const measureUiModule: UiModule = {
  id: "measure",
  panels: [{ id: COMPARE_PANEL, slot: "rightStack", order: 60, component: CompareMeshPanel }],
  viewportOverlays: [compareHeatOverlay],
  commandIcons: { "tools.compareMesh": GitCompare },
};
