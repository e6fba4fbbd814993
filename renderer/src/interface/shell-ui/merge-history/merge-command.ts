import { ENABLED, type Command } from "#store/commands/command.ts";
import { isSketchSessionOpen } from "#store/commands/sketch-session-probe.ts";

import { mergeHistoryDialogStore } from "./merge-dialog.ts";

export const MERGE_HISTORY_COMMAND: Command = {
  id: "history.merge",
  label: "Merge History…",
  group: "edit",
  effect: "document",
  adaptive: false,
  keywords: ["merge history", "flatten", "collapse", "remove history", "bake", "simplify"],
  availability({ features, rollbackBefore, activeTool }) {
    if (features.length === 0) return { enabled: false, reason: "The History is empty." };
    if (rollbackBefore !== null) return { enabled: false, reason: "Move the rollback bar to the end first." };
    const isFree = !activeTool && !isSketchSessionOpen();
    return isFree ? ENABLED : { enabled: false, reason: "Finish the running tool first." };
  },
  run: () => mergeHistoryDialogStore.getState().setOpen(true),
};
