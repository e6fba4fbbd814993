import type { DocumentState } from "#store/document/document-state.ts";
import { isFeatureTool, isPickTool, isPreviewPending } from "#store/tools/active-tool.ts";
import { getTool } from "#store/tools/tool-registry.ts";
import { shownPreview } from "#view/scene/document-scene.ts";

/** Whether the view shows, or soon will, what a running tool makes of the model: no file holds that before it is done. */
export function hasOpenToolChange(state: DocumentState): boolean {
  const { activeTool } = state;
  if (activeTool === null || isPickTool(activeTool)) return false;
  if (shownPreview(state) !== null || isPreviewPending(activeTool)) return true;
  return !isFeatureTool(activeTool) && getTool(activeTool.kind)?.showsChange?.(activeTool) === true;
}
