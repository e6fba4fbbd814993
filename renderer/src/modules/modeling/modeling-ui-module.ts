import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { alignRows } from "./align/history-card.ts";
import { booleanRows } from "./boolean/history-card.ts";
import { booleanCard } from "./boolean/options.ts";
import { booleanViewportTool } from "./boolean/view.ts";
import { draftAngleRows } from "./draft/history-card.ts";
import { chamferRows, filletRows } from "./edge-blend/history-card.ts";
import { blendCard } from "./edge-blend/options.ts";
import { blendViewportTool } from "./edge-blend/view.ts";
import { embossRows } from "./emboss/history-card.ts";
import { extrudeRows } from "./extrude/history-card.ts";
import { extrudeCard } from "./extrude/options.ts";
import { extrudeViewportTool } from "./extrude/view.ts";
import { holeRows } from "./hole/history-card.ts";
import { COMMAND_ICONS, FEATURE_ICONS } from "./icons.ts";
import { loftRows } from "./loft/history-card.ts";
import { mirrorRows } from "./mirror/history-card.ts";
import { GizmoBadges } from "./move/gizmo-badges.tsx";
import { moveRows, transformRows } from "./move/history-card.ts";
import { moveCard } from "./move/options.ts";
import { moveViewportTool } from "./move/view.ts";
import { patternRows } from "./pattern/history-card.ts";
import { primitiveRows } from "./primitive/history-card.ts";
import { projectEdgesRows } from "./project-edges/history-card.ts";
import { revolveRows } from "./revolve/history-card.ts";
import { ribRows } from "./rib/history-card.ts";
import { rotateAxisRows } from "./rotate-axis/history-card.ts";
import { scaleRows } from "./scale/history-card.ts";
import { shellRows } from "./shell/history-card.ts";
import { shellCard } from "./shell/options.ts";
import { shellViewportTool } from "./shell/view.ts";
import { splitRows } from "./split/history-card.ts";
import { sweepRows } from "./sweep/history-card.ts";
import { thickenRows } from "./thicken/history-card.ts";
import { translateRows } from "./translate/history-card.ts";

/** The modelling tools in the 3D view, and their steps in the History. */
export const modelingUiModule: UiModule = {
  id: "modeling",
  historyCards: [
    stepCard(["extrude"], extrudeRows),
    stepCard(["fillet"], filletRows),
    stepCard(["chamfer"], chamferRows),
    stepCard(["shell"], shellRows),
    stepCard(["boolean"], booleanRows),
    stepCard(["move"], moveRows),
    stepCard(["transform"], transformRows),
    stepCard(["revolve"], revolveRows),
    stepCard(["sweep"], sweepRows),
    stepCard(["loft"], loftRows),
    stepCard(["mirror"], mirrorRows),
    stepCard(["pattern"], patternRows),
    stepCard(["split"], splitRows),
    stepCard(["rotateAxis"], rotateAxisRows),
    stepCard(["align"], alignRows),
    stepCard(["hole"], holeRows),
    stepCard(["emboss"], embossRows),
    stepCard(["draft"], draftAngleRows),
    stepCard(["rib"], ribRows),
    stepCard(["thicken"], thickenRows),
    stepCard(["scale"], scaleRows),
    stepCard(["translate"], translateRows),
    stepCard(["primitive"], primitiveRows),
    stepCard(["projectEdges"], projectEdgesRows),
  ],
  toolPanels: [
    { kind: "extrude", module: "modeling", content: extrudeCard },
    { kind: "edgeBlend", module: "modeling", content: blendCard },
    { kind: "shell", module: "modeling", content: shellCard },
    { kind: "boolean", module: "modeling", content: booleanCard },
    { kind: "move", module: "modeling", content: moveCard },
  ],
  viewportTools: [extrudeViewportTool, moveViewportTool, blendViewportTool, shellViewportTool, booleanViewportTool],
  viewportDomOverlays: [{ id: "modeling.gizmoBadges", order: 65, component: GizmoBadges }],
  featureIcons: FEATURE_ICONS,
  commandIcons: COMMAND_ICONS,
};
