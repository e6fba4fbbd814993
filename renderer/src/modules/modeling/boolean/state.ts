import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** Joins, cuts or intersects a body with others. */
export interface BooleanTool extends RegisteredTool {
  readonly kind: "boolean";
  readonly targetBodyId: string;
  readonly toolBodyIds: readonly string[];
  /** A union when absent. */
  readonly operation?: "union" | "subtract" | "intersect";
  readonly keepTools?: true | undefined;
  /** The result is a new body. */
  readonly keepTarget?: true | undefined;
}

export const isBooleanTool = (tool: ActiveTool | null): tool is BooleanTool => tool?.kind === "boolean";

/** The target is no tool of itself, and the last tool stays. */
export function toggleToolBody(tool: BooleanTool, bodyId: string): BooleanTool {
  if (bodyId === tool.targetBodyId) return tool;
  const others = tool.toolBodyIds.filter((id) => id !== bodyId);
  if (others.length === tool.toolBodyIds.length) return { ...tool, toolBodyIds: [...others, bodyId] };
  return others.length > 0 ? { ...tool, toolBodyIds: others } : tool;
}

/** The first tool body and the target change places. */
export function swapBooleanTarget(tool: BooleanTool): BooleanTool {
  const [first, ...others] = tool.toolBodyIds;
  return first === undefined ? tool : { ...tool, targetBodyId: first, toolBodyIds: [tool.targetBodyId, ...others] };
}
