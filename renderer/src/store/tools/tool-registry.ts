import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ToolCommitContext } from "#store/document/tool-services.ts";

import { isFeatureTool, isPickTool, type ActiveTool, type RegisteredTool } from "./active-tool.ts";

/** A tool that is neither a draft of a step nor a pick session; it never changes its record in place. */
export interface ToolDefinition<Tool extends RegisteredTool = RegisteredTool> {
  readonly kind: Tool["kind"];
  /** The module that it belongs to. */
  readonly module: string;
  /** The step that shows what the tool would make; a tool without this function has no preview. */
  provisional?(tool: Tool): FeatureRecord | null;
  /** Whether the view shows a change that the tool would make, for a tool without a preview. */
  showsChange?(tool: Tool): boolean;
  /** Changes the document, or the tool when it can't: then it stays open. */
  commit(tool: Tool, context: ToolCommitContext): void;
  /** A click on empty space finishes the tool. */
  readonly emptyClickFinishes?: boolean;
}

const tools = keyedRegistry<ToolDefinition>("Tool", ({ kind }) => kind);

export const registerTool = tools.register;
export const getTool = tools.get;

/** The registry hands a definition only tools of its own kind, so the record's type is known here and nowhere else. */
export const defineTool = <Tool extends RegisteredTool>(definition: ToolDefinition<Tool>): ToolDefinition => definition;

export const isPreviewTool = (tool: ActiveTool | null): boolean =>
  tool !== null && !isPickTool(tool) && (isFeatureTool(tool) || getTool(tool.kind)?.provisional !== undefined);
