import { documentStore } from "#store/document/document-store.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

import { modelingSlice } from "../modeling-slice.ts";

/** Changes the running tool if it is of this kind: a handle may outlive its tool on screen. */
export function changeTool<Tool extends RegisteredTool>(
  isOfKind: (tool: ActiveTool | null) => tool is Tool,
  change: (tool: Tool) => Tool,
): void {
  const state = modelingSlice.of(documentStore.getState());
  const { activeTool } = state;
  if (!isOfKind(activeTool)) return;
  const changed = change(activeTool);
  if (changed !== activeTool) state.updateModelingTool(changed);
}
