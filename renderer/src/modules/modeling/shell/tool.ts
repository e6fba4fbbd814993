/*
 * Defines the shell tool and the command that starts it. The command turns the selected faces into
 * a tool, and one function then makes the feature for both the provisional result and the
 * committed step, so the two can't drift apart.
 */
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import { isAllOfOneBody, selectedFaceRefs } from "#store/tools/selected-references.ts";
import { defineTool } from "#store/tools/tool-registry.ts";

import { beginTool } from "../active-tools/change-tool.ts";
import { commitAsStep } from "../active-tools/commit-as-step.ts";

import { shellPreviewFeature, startShell, type ShellTool } from "./state.ts";

export const shellTool = defineTool<ShellTool>({
  kind: "shell",
  module: "modeling",
  provisional: shellPreviewFeature,
  commit: (tool, context) => commitAsStep(shellPreviewFeature(tool), "Shell", context),
  emptyClickFinishes: true,
});

export const shellCommand: Command = {
  id: "tools.shell",
  label: "Shell",
  group: "tools",
  shortcut: "H",
  keywords: ["hollow", "thin wall"],
  // An answer from kernelUnavailable wins; the selection is checked only when that returns null or
  // undefined.
  availability: (state) =>
    kernelUnavailable(state) ??
    (isAllOfOneBody(state, "face")
      ? { enabled: true, priority: 50 }
      : { enabled: false, reason: "Select the faces of one body to open." }),
  run: (state) => beginTool(startShell(selectedFaceRefs(state))),
};
