import type { DraftTool } from "#store/tools/draft-tool.ts";

/** One for each kind of step that is made from a draft; `commands.ts` has the commands that start them. */
export const MODELING_DRAFT_TOOLS: readonly DraftTool[] = [
  // Shapes from profiles, and whole bodies moved or copied.

  // Details of a body.

  // Sizes, places and primitives.
];
