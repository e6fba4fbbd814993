/*
 * Connects the direct edit kinds with the interface: which rows a step's history card shows and
 * which icons stand for it. The rows come from functions that live beside each tool, and stepCard
 * ties them to their kind.
 */
import LayersArrowUp from "lucide-react/icons/layers-arrow-up";
import MoveDiagonal from "lucide-react/icons/move-diagonal";
import Replace from "lucide-react/icons/replace";
import SquareArrowOutUpRight from "lucide-react/icons/square-arrow-out-up-right";
import SquareX from "lucide-react/icons/square-x";

import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { deleteFaceRows } from "./delete-face.ts";
import { moveEdgeRows } from "./move-edge.ts";
import { moveFaceRows } from "./move-face/history-card.ts";
import { offsetFaceRows } from "./offset-face/history-card.ts";
import { replaceFaceRows } from "./replace-face/history-card.ts";

/**
 * The keys of `featureIcons` are feature kinds, those of `commandIcons` command ids. Offset,
 * delete and replace use one icon in both, so a change to one needs the same change in the other.
 */
export const directEditUiModule: UiModule = {
  id: "direct-edit",
  historyCards: [
    stepCard(["offsetFace"], offsetFaceRows),
    stepCard(["deleteFace"], deleteFaceRows),
    stepCard(["moveEdge"], moveEdgeRows),
    stepCard(["moveFace"], moveFaceRows),
    stepCard(["replaceFace"], replaceFaceRows),
  ],
  featureIcons: {
    offsetFace: LayersArrowUp,
    deleteFace: SquareX,
    moveEdge: MoveDiagonal,
    moveFace: SquareArrowOutUpRight,
    replaceFace: Replace,
  },
  commandIcons: { "tools.offsetFace": LayersArrowUp, "tools.deleteFace": SquareX, "tools.replaceFace": Replace },
};
