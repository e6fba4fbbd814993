/*
 * Answers no without a tool and for pick tools; a draft finishes unless it answers empty clicks
 * itself, and other tools need an explicit true.
 */
import { isFeatureTool, isPickTool, type ActiveTool } from "#store/tools/active-tool.ts";
import { draftAnswersEmptyClicks } from "#store/tools/draft-tools.ts";
import { getTool } from "#store/tools/tool-registry.ts";

/** Whether a click beside the model finishes the tool. */
export function emptyClickFinishes(tool: ActiveTool | null): boolean {
  if (tool === null || isPickTool(tool)) return false;
  return isFeatureTool(tool) ? !draftAnswersEmptyClicks(tool.draft) : getTool(tool.kind)?.emptyClickFinishes === true;
}
