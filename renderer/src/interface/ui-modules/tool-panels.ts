import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";

import type { ToolOption } from "./tool-option.ts";

/** What the card of a running tool shows. */
export interface ToolCardContent {
  /** Under which its "More options" are remembered. */
  readonly cardId: string;
  readonly label: string;
  /** Empty when it has none. */
  readonly shortcut: string;
  /** What to do next. */
  readonly prompt: string;
  readonly options: readonly ToolOption[];
}

export interface ToolPanel {
  readonly kind: string;
  readonly module: string;
  /** Gets only tools of its kind, so it is typed with their own record. */
  content(this: void, tool: RegisteredTool): ToolCardContent;
}

const panels = keyedRegistry<ToolPanel>("Tool panel", ({ kind }) => kind);

export const registerToolPanel = panels.register;
export const toolPanelFor = panels.get;
