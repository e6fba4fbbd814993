import type { ToolClick, ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";
import type { ToolView } from "#view/handles/tool-view.ts";
import { rayFaceHits } from "#view/picking/ray-picks.ts";

import { changeTool } from "../active-tools/change-tool.ts";

import { isBooleanTool, toggleToolBody } from "./state.ts";

function booleanView({ state: { activeTool, evaluation }, preview }: ToolViewContext): ToolView {
  if (!isBooleanTool(activeTool) || !preview) return {};
  const { targetBodyId, toolBodyIds } = activeTool;
  return {
    highlighted: [targetBodyId, ...toolBodyIds].map((bodyId) => ({ kind: "body", bodyId })),
    previewAccentBodyIds: [targetBodyId],
    ghostBodies: evaluation.bodies.filter(({ id }) => toolBodyIds.includes(id)),
  };
}

/** Clicks choose the bodies that act on the target. */
function clickBooleanTool({ state, pick, isDouble, ray }: ToolClick): boolean {
  const { activeTool, evaluation } = state;
  if (!isBooleanTool(activeTool)) return false;
  // Bodies are selected by a double click elsewhere; its first half has done all that is needed.
  if (isDouble) return true;
  const picked = pick && "bodyId" in pick ? pick.bodyId : undefined;
  // The preview has used the tool bodies up; a click on the ghost of one must not count as one on empty space.
  const meant = evaluation.bodies.filter(({ id }) => id === picked || activeTool.toolBodyIds.includes(id));
  const isOnCut = pick?.kind === "body";
  const bodyId = (ray && !isOnCut && rayFaceHits(meant, ray)[0]?.bodyId) || picked;
  if (bodyId !== undefined) changeTool(isBooleanTool, (tool) => toggleToolBody(tool, bodyId));
  else if (!pick && emptyClickFinishes(activeTool)) state.commit();
  return true;
}

export const booleanViewportTool: ViewportTool = {
  kinds: ["boolean"],
  view: booleanView,
  click: clickBooleanTool,
  pickItem(item) {
    if (item.kind === "body") changeTool(isBooleanTool, (tool) => toggleToolBody(tool, item.bodyId));
    return item.kind === "body";
  },
};
