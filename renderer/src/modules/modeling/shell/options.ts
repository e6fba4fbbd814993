/*
 * Describes the shell tool's card from the tool's current state. Choices don't alter that state
 * directly: each goes through changeTool, guarded by isShellTool, to a function that returns the
 * next tool. The clearance choice is listed only while the walls grow outside.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";
import { CLEARANCE_STEPS } from "#store/tools/clearance-steps.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { choiceRow } from "../active-tools/choice-row.ts";

import { isShellTool, withClearance, withDirection, type ShellTool } from "./state.ts";

export function shellCard({ faces, direction, clearance = 0 }: ShellTool): ToolCardContent {
  const walls = choiceRow({
    id: "direction",
    label: "Walls",
    ariaLabel: "Shell direction",
    labels: { inside: "Inside", outside: "Outside" },
    value: direction ?? "inside",
    onChange: (value) => changeTool(isShellTool, (tool) => withDirection(tool, value)),
  });
  // Option values are text, so numbers become strings here and Number turns them back in onChange.
  // A choice of "0" reads None, and withClearance stores it as undefined, which the default of 0
  // above shows as None again.
  const gap: ToolOption = {
    kind: "choice",
    id: "clearance",
    label: "Clearance (mm)",
    presentation: "segmented",
    options: [0, ...CLEARANCE_STEPS].map((mm) => ({ value: String(mm), label: mm === 0 ? "None" : String(mm) })),
    value: String(clearance),
    onChange: (value) => changeTool(isShellTool, (tool) => withClearance(tool, Number(value))),
  };
  return {
    cardId: "shell",
    label: "Shell",
    shortcut: "H",
    prompt: `Drag the arrow or type a wall thickness. ${countText(faces.length, "open face")}; click faces to open or close them.`,
    options: direction === "outside" ? [walls, gap] : [walls],
  };
}
