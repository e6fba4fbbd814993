/*
 * Connects the shell tool to the viewport. The view is derived afresh from the state, while arrow
 * drags, entered values and face clicks go back through changeTool, so this code keeps no state of
 * its own.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { referencedItems } from "#store/tools/referenced-items.ts";
import type { ToolClick, ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";
import type { ToolView } from "#view/handles/tool-view.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { sizeOf, sizeView } from "../active-tools/size-arrow.ts";

import { thicknessPlace } from "./handle.ts";
import { isShellTool, toggleShellFace, withThickness } from "./state.ts";

const HANDLE = "shell";

/**
 * Both the arrow's commit and applyHandleValue end here, so every value passes through sizeOf and
 * then the finite check of withThickness.
 */
const setThickness = (value: number, isFree = false): void =>
  changeTool(isShellTool, (tool) => withThickness(tool, sizeOf(value, isFree)));

function shellView({ state: { activeTool: tool, evaluation }, preview }: ToolViewContext): ToolView {
  if (!isShellTool(tool)) return {};
  // The body may be missing from the evaluation. The arrow then has no place, but the open faces
  // are still highlighted.
  const body = findBody(evaluation, tool.bodyId);
  const view = sizeView(tool, preview, {
    handle: HANDLE,
    label: "Wall thickness",
    prefix: "T",
    value: tool.thickness,
    place: body ? thicknessPlace(tool, body) : null,
    commit: setThickness,
  });
  return { ...view, highlighted: referencedItems(tool.faces) };
}

/** Clicks open faces, and close them again. */
function clickShell({ state, pick }: ToolClick): boolean {
  // A face toggles, and a click on nothing commits if the tool finishes that way. A pick of
  // another kind does nothing, yet the click still returns true.
  if (pick?.kind === "face") {
    changeTool(isShellTool, (tool, evaluation) => toggleShellFace(tool, pick.bodyId, pick.faceKey, evaluation));
  } else if (!pick && state.activeTool && emptyClickFinishes(state.activeTool)) state.commit();
  return true;
}

export const shellViewportTool: ViewportTool = {
  kinds: ["shell"],
  view: shellView,
  // The result tells the caller whether the handle belongs to this tool; other handles are left
  // alone.
  applyHandleValue(handle, value, isFree) {
    if (handle === HANDLE) setThickness(value, isFree);
    return handle === HANDLE;
  },
  click: clickShell,
};
