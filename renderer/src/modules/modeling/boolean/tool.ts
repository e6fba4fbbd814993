/*
 * Registers the boolean tool and the three commands that start it. A command turns the selected
 * bodies into the tool's state, and from that state one builder makes both the preview and the
 * committed step, so the two can't drift apart.
 */
import type { BooleanOperation } from "#foundation/model/feature-kinds/document/boolean-and-move.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import { isAllOfKind, selectedWholeBodyIds } from "#store/tools/selected-references.ts";
import { defineTool } from "#store/tools/tool-registry.ts";

import { beginTool } from "../active-tools/change-tool.ts";
import { commitAsStep } from "../active-tools/commit-as-step.ts";

import { BOOLEAN_LABELS, booleanPreviewFeature, startBoolean, type BooleanTool } from "./state.ts";

export const booleanTool = defineTool<BooleanTool>({
  kind: "boolean",
  module: "modeling",
  provisional: booleanPreviewFeature,
  // The feature still carries the id and name of the preview here; the label of the operation goes
  // along separately.
  commit: (tool, context) => commitAsStep(booleanPreviewFeature(tool), BOOLEAN_LABELS[tool.operation], context),
  emptyClickFinishes: true,
});

const booleanCommand = (operation: BooleanOperation, shortcut: string, keywords: readonly string[]): Command => ({
  id: `tools.${operation}`,
  label: BOOLEAN_LABELS[operation],
  group: "tools",
  shortcut,
  keywords: ["boolean", ...keywords],
  // A missing kernel is reported before a wrong selection. One item that isn't a body is enough to
  // disable the command.
  availability: (state) =>
    kernelUnavailable(state) ??
    (state.selection.length >= 2 && isAllOfKind(state, "body")
      ? { enabled: true, recommended: true, priority: 60 }
      : { enabled: false, reason: "Select two or more bodies; the first one selected is kept." }),
  // The order of the ids matters: A, B, C makes A the target and B and C its tools.
  run: (state) => beginTool(startBoolean(operation, selectedWholeBodyIds(state))),
});

export const BOOLEAN_COMMANDS: readonly Command[] = [
  booleanCommand("union", "Ctrl+U", ["combine", "add"]),
  booleanCommand("subtract", "Ctrl+B", ["cut", "remove"]),
  booleanCommand("intersect", "Ctrl+I", ["common"]),
];
