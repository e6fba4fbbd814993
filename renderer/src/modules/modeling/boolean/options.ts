/*
 * Describes the card of the running boolean tool: a prompt that sums up the present settings,
 * three choices and a swap. The card holds no state; it is built from the tool passed in, and its
 * callbacks write back through `changeTool`.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { choiceRow } from "../active-tools/choice-row.ts";

import { BOOLEAN_LABELS, isBooleanTool, swapBooleanTarget, type BooleanTool } from "./state.ts";

/**
 * Fields that are passed win even when they are undefined, which is how an option is switched off
 * again; fields left out keep their value.
 */
const set = (options: Partial<Pick<BooleanTool, "operation" | "keepTools" | "keepTarget">>): void =>
  changeTool(isBooleanTool, (tool) => ({ ...tool, ...options }));

export function booleanCard({ operation, toolBodyIds, keepTools, keepTarget }: BooleanTool): ToolCardContent {
  const target = keepTarget ? "Keeps the target unchanged, the result is a new body" : "Changes the target body";
  // Two tool bodies without `keepTools` read as "2 tool bodies consumed".
  const tools = `${countText(toolBodyIds.length, "tool body", "tool bodies")} ${keepTools ? "kept" : "consumed"}`;
  return {
    cardId: "boolean",
    label: "Boolean",
    shortcut: "",
    prompt: `${target}; ${tools}. Click bodies to add or remove tools.`,
    options: [
      choiceRow({
        id: "operation",
        label: "Operation",
        ariaLabel: "Boolean operation",
        labels: BOOLEAN_LABELS,
        value: operation,
        onChange: (value) => set({ operation: value }),
      }),
      choiceRow({
        id: "keepTools",
        label: "Tool bodies",
        labels: { consume: "Consume", keep: "Keep" },
        value: keepTools ? "keep" : "consume",
        // The flag's type allows true or undefined, so "consume" must not become false.
        onChange: (value) => set({ keepTools: value === "keep" || undefined }),
      }),
      choiceRow({
        id: "keepTarget",
        label: "Target body",
        labels: { modify: "Modify", keep: "Keep" },
        value: keepTarget ? "keep" : "modify",
        onChange: (value) => set({ keepTarget: value === "keep" || undefined }),
      }),
      {
        kind: "action",
        id: "swap",
        label: "",
        text: "Swap target and tool",
        icon: "swap",
        // Target A with tools B and C becomes target B with tools A and C.
        onRun: () => changeTool(isBooleanTool, swapBooleanTarget),
      },
    ],
  };
}
