import type { ToolResult } from "../contract/desktop-bridge.ts";

/** Tells the agent why its call has come to nothing. */
export const toolFailure = (text: string): ToolResult => ({ content: [{ type: "text", text }], isError: true });
