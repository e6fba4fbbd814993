import { registerViewportDomOverlay } from "#interface/viewport/page-overlays.ts";
import { registerViewportTool } from "#view/extensions/viewport-tools.ts";

import { booleanViewportTool } from "./view/boolean-viewport-tool.ts";
import { extrudeViewportTool } from "./view/extrude-viewport-tool.ts";
import { GizmoBadges } from "./view/gizmo-badges.tsx";
import { moveViewportTool } from "./view/move-viewport-tool.ts";
import { sizeViewportTool } from "./view/size-viewport-tool.ts";

let isInstalled = false;

/** Shows the modeling tools in the 3D view. */
export function installModelingUi(): void {
  if (isInstalled) return;
  isInstalled = true;
  for (const tool of [extrudeViewportTool, moveViewportTool, sizeViewportTool, booleanViewportTool]) {
    registerViewportTool(tool);
  }
  registerViewportDomOverlay({ id: "modeling.gizmoBadges", order: 65, component: GizmoBadges });
}
