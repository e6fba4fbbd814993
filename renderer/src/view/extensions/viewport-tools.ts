import type { EvaluationResult } from "#foundation/evaluation/evaluation-result.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import type { ToolView } from "../handles/tool-view.ts";

export interface ToolViewContext {
  readonly state: DocumentState;
  readonly preview: EvaluationResult | null;
}

/** How tools of some kinds show themselves in the view. */
export interface ViewportTool {
  /** Of active tools; "feature" stands for all drafts of steps. */
  readonly kinds: readonly string[];
  view(context: ToolViewContext): ToolView;
}

const toolsByKind = new Map<string, ViewportTool>();

export function registerViewportTool(tool: ViewportTool): void {
  for (const kind of tool.kinds) {
    if (toolsByKind.has(kind)) throw new Error(`Viewport tool "${kind}" is registered twice`);
    toolsByKind.set(kind, tool);
  }
}

export const viewportToolFor = (kind: string | undefined): ViewportTool | undefined =>
  kind === undefined ? undefined : toolsByKind.get(kind);
