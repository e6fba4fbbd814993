import type { DraftTool } from "#store/tools/draft-tool.ts";

import { alignTool } from "./align/tool.ts";
import { draftAngleTool } from "./draft/tool.ts";
import { embossTool } from "./emboss/tool.ts";
import { holeTool } from "./hole/tool.ts";
import { loftTool } from "./loft/tool.ts";
import { mirrorTool } from "./mirror/tool.ts";
import { patternTool } from "./pattern/tool.ts";
import { primitiveTool } from "./primitive/tool.ts";
import { projectEdgesTool } from "./project-edges/tool.ts";
import { revolveTool } from "./revolve/tool.ts";
import { ribTool } from "./rib/tool.ts";
import { rotateAxisTool } from "./rotate-axis/tool.ts";
import { scaleTool } from "./scale/tool.ts";
import { splitTool } from "./split/tool.ts";
import { sweepTool } from "./sweep/tool.ts";
import { thickenTool } from "./thicken/tool.ts";
import { translateTool } from "./translate/tool.ts";

/** One for each kind of step that is made from a draft; `commands.ts` has the commands that start them. */
export const MODELING_DRAFT_TOOLS: readonly DraftTool[] = [
  // Shapes from profiles, and whole bodies moved or copied.
  revolveTool,
  sweepTool,
  loftTool,
  mirrorTool,
  patternTool,
  splitTool,
  rotateAxisTool,
  alignTool,

  // Details of a body.
  holeTool,
  embossTool,
  draftAngleTool,
  ribTool,
  thickenTool,

  // Sizes, places and primitives.
  scaleTool,
  translateTool,
  primitiveTool,
  projectEdgesTool,
];
