/*
 * Builds Undo and Redo with one function, so that both follow the same availability check and call
 * the state's method of their own name.
 */
import { undoRedoAvailability } from "./command-availability.ts";
import type { Command } from "./command.ts";

const historyCommand = (
  direction: "undo" | "redo",
  texts: Pick<Command, "label" | "shortcut" | "keywords">,
): Command => ({
  id: `edit.${direction}`,
  group: "edit",
  ...texts,
  availability: (state) => undoRedoAvailability(state, direction),
  run(state) {
    // Checked again, since a caller may run it without having asked for its availability.
    if (undoRedoAvailability(state, direction).enabled) state[direction]();
  },
});

export const HISTORY_COMMANDS: readonly Command[] = [
  {
    ...historyCommand("undo", { label: "Undo", shortcut: "Ctrl+Z", keywords: ["history back"] }),
    separatorBefore: true,
  },
  historyCommand("redo", { label: "Redo", shortcut: "Ctrl+Shift+Z", keywords: ["history forward"] }),
];
