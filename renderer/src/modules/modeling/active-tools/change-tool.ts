import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

import { modelingSlice } from "../modeling-slice.ts";

/** Starts a tool in place of the running one; nothing happens without one. */
export function beginTool(tool: RegisteredTool | null): void {
  if (tool) modelingSlice.of(documentStore.getState()).beginModelingTool(tool);
}

/** Changes the running tool if it is of this kind: a handle may outlive its tool on screen. */
export function changeTool<Tool extends RegisteredTool>(
  isOfKind: (tool: ActiveTool | null) => tool is Tool,
  change: (tool: Tool, evaluation: EvaluationResult) => Tool,
): void {
  const state = modelingSlice.of(documentStore.getState());
  const { activeTool, evaluation } = state;
  if (!isOfKind(activeTool)) return;
  const changed = change(activeTool, evaluation);
  if (changed !== activeTool) state.updateModelingTool(changed);
}
