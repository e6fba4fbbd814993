import { documentStore } from "#store/document/document-store.ts";
import type { ToolClick, ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";
import type { ToolView } from "#view/handles/tool-view.ts";

import { changeTool } from "../active-tools/change-tool.ts";

import { isBooleanTool, toggleToolBody } from "./state.ts";

function booleanView({ state: { activeTool, evaluation }, preview }: ToolViewContext): ToolView {
  if (!isBooleanTool(activeTool) || !preview) return {};
  const { targetBodyId, toolBodyIds } = activeTool;
  return {
    previewAccentBodyIds: [targetBodyId],
    ghostBodies: evaluation.bodies.filter(({ id }) => toolBodyIds.includes(id)),
  };
}

/** Clicks choose the bodies that act on the target. */
function clickBooleanTool({ state: { activeTool }, pick, isDouble }: ToolClick): boolean {
  if (!isBooleanTool(activeTool)) return false;
  // Bodies are selected by a double click elsewhere; its first half has done all that is needed.
  if (isDouble) return true;
  if (pick?.kind === "face" || pick?.kind === "edge") {
    changeTool(isBooleanTool, (tool) => toggleToolBody(tool, pick.bodyId));
  } else if (!pick && emptyClickFinishes(activeTool)) documentStore.getState().commit();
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
