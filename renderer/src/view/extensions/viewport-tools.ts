/*
 * Keeps one viewport tool for each kind of active tool: feature has its tool from the start,
 * others register theirs, and a kind that is already taken throws.
 */
import { featureViewportTool } from "#view/handles/feature-tool.ts";

import type { ViewportTool } from "./viewport-tool.ts";

const toolsByKind = new Map<string, ViewportTool>([["feature", featureViewportTool]]);

export function registerViewportTool(tool: ViewportTool): void {
  for (const kind of tool.kinds) {
    if (toolsByKind.has(kind)) throw new Error(`Viewport tool "${kind}" is registered twice`);
    toolsByKind.set(kind, tool);
  }
}

export const viewportToolFor = (kind: string | undefined): ViewportTool | undefined =>
  kind === undefined ? undefined : toolsByKind.get(kind);
