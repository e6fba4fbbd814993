import { toggleKeepingOne } from "#foundation/basics/values/toggle-item.ts";
import type { BooleanFeature, BooleanOperation } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import { PREVIEW_FEATURE_ID } from "#store/document/evaluation/tool-preview.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

/** Joins, cuts or intersects a body with others. */
export interface BooleanTool extends RegisteredTool {
  readonly kind: "boolean";
  readonly targetBodyId: string;
  readonly toolBodyIds: readonly string[];
  readonly operation: BooleanOperation;
  readonly keepTools?: true | undefined;
  /** The result is a new body. */
  readonly keepTarget?: true | undefined;
}

export const isBooleanTool = (tool: ActiveTool | null): tool is BooleanTool => tool?.kind === "boolean";

export const BOOLEAN_LABELS = { union: "Union", subtract: "Subtract", intersect: "Intersect" } as const;

/** The first body is the target. */
export const startBoolean = (
  operation: BooleanOperation,
  [targetBodyId, ...toolBodyIds]: readonly string[],
): BooleanTool | null =>
  targetBodyId === undefined || toolBodyIds.length === 0
    ? null
    : { kind: "boolean", phase: "preview", operation, targetBodyId, toolBodyIds };

/** The target is no tool of itself, and the last tool stays. */
export function toggleToolBody(tool: BooleanTool, bodyId: string): BooleanTool {
  if (bodyId === tool.targetBodyId) return tool;
  const toolBodyIds = toggleKeepingOne(tool.toolBodyIds, bodyId);
  return toolBodyIds === tool.toolBodyIds ? tool : { ...tool, toolBodyIds };
}

/** The first tool body and the target change places. */
export function swapBooleanTarget(tool: BooleanTool): BooleanTool {
  const [first, ...others] = tool.toolBodyIds;
  return first === undefined ? tool : { ...tool, targetBodyId: first, toolBodyIds: [tool.targetBodyId, ...others] };
}

export const booleanPreviewFeature = (tool: BooleanTool): BooleanFeature => ({
  id: PREVIEW_FEATURE_ID,
  name: "Boolean (preview)",
  suppressed: false,
  kind: "boolean",
  operation: tool.operation,
  targetBodyId: tool.targetBodyId,
  toolBodyIds: tool.toolBodyIds,
  ...(tool.keepTools && { keepTools: true }),
  ...(tool.keepTarget && { keepTarget: true }),
});
