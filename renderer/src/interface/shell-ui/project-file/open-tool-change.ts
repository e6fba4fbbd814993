import type { DocumentState } from "#store/document/document-state.ts";
import { isFeatureTool, isPickTool } from "#store/tools/active-tool.ts";
import { getTool } from "#store/tools/tool-registry.ts";
import { shownPreview } from "#view/scene/inputs-from-state.ts";

/** Whether the view shows what a running tool would make of the model: no file holds that before the tool is done. */
export function hasOpenToolChange(state: DocumentState): boolean {
  const { activeTool } = state;
  if (activeTool === null || isPickTool(activeTool)) return false;
  if (shownPreview(state) !== null) return true;
  return !isFeatureTool(activeTool) && getTool(activeTool.kind)?.showsChange?.(activeTool) === true;
}
