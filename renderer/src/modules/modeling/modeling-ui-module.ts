import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { extrudeRows } from "./history-cards/extrude-rows.ts";
import { moveRows } from "./history-cards/move-rows.ts";
import { ProjectEdgesCard } from "./history-cards/project-edges-card.tsx";
import { COMMAND_ICONS, FEATURE_ICONS } from "./icons.ts";
import { blendCard } from "./tool-options/blend-card.ts";
import { booleanCard } from "./tool-options/boolean-card.ts";
import { extrudeCard } from "./tool-options/extrude-card.ts";
import { moveCard } from "./tool-options/move-card.ts";
import { shellCard } from "./tool-options/shell-card.ts";
import { booleanViewportTool } from "./view/boolean-viewport-tool.ts";
import { extrudeViewportTool } from "./view/extrude-viewport-tool.ts";
import { GizmoBadges } from "./view/gizmo-badges.tsx";
import { moveViewportTool } from "./view/move-viewport-tool.ts";
import { sizeViewportTool } from "./view/size-viewport-tool.ts";

/** The modelling tools in the 3D view, and their steps in the History. */
export const modelingUiModule: UiModule = {
  id: "modeling",
  historyCards: [
    stepCard(["extrude"], extrudeRows),
    stepCard(["move"], moveRows),
    { kinds: ["projectEdges"], component: ProjectEdgesCard },
  ],
  toolPanels: [
    { kind: "extrude", module: "modeling", content: extrudeCard },
    { kind: "edgeBlend", module: "modeling", content: blendCard },
    { kind: "shell", module: "modeling", content: shellCard },
    { kind: "boolean", module: "modeling", content: booleanCard },
    { kind: "move", module: "modeling", content: moveCard },
  ],
  viewportTools: [extrudeViewportTool, moveViewportTool, sizeViewportTool, booleanViewportTool],
  viewportDomOverlays: [{ id: "modeling.gizmoBadges", order: 65, component: GizmoBadges }],
  featureIcons: FEATURE_ICONS,
  commandIcons: COMMAND_ICONS,
};
