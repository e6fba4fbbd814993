import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** Joins, cuts or intersects a body with others. */
export interface BooleanTool extends RegisteredTool {
  readonly kind: "boolean";
  readonly targetBodyId: string;
  readonly toolBodyIds: readonly string[];
}

export const isBooleanTool = (tool: ActiveTool | null): tool is BooleanTool => tool?.kind === "boolean";

/** The target is no tool of itself, and the last tool stays. */
export function toggleToolBody(tool: BooleanTool, bodyId: string): BooleanTool {
  if (bodyId === tool.targetBodyId) return tool;
  const others = tool.toolBodyIds.filter((id) => id !== bodyId);
  if (others.length === tool.toolBodyIds.length) return { ...tool, toolBodyIds: [...others, bodyId] };
  return others.length > 0 ? { ...tool, toolBodyIds: others } : tool;
}
