/*
 * Offers the merge as an edit command that only opens the dialog; the merge itself starts from
 * there.
 */
import { isToolRunning } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";

import { mergeHistoryDialogStore } from "./merge-dialog.ts";

export const MERGE_HISTORY_COMMAND: Command = {
  id: "history.merge",
  label: "Merge History…",
  group: "edit",
  effect: "document",
  adaptive: false,
  keywords: ["merge history", "flatten", "collapse", "remove history", "bake", "simplify"],
  availability(state) {
    // The first obstacle found is the one reported, so an empty History is named before a rollback
    // bar or a running tool.
    const { features, rollbackBefore } = state;
    if (features.length === 0) return { enabled: false, reason: "The History is empty." };
    if (rollbackBefore !== null) return { enabled: false, reason: "Move the rollback bar to the end first." };
    return isToolRunning(state) ? { enabled: false, reason: "Finish the running tool first." } : ENABLED;
  },
  run: () => mergeHistoryDialogStore.getState().setOpen(true),
};
