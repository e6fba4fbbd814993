import type { DocumentState } from "#store/document/document-state.ts";

import type { Command } from "./command.ts";
import { contextualCommands } from "./contextual-commands.ts";
import type { ListedCommand } from "./listed-command.ts";
import { commandVisibleInState, type UiState } from "./ui-state.ts";

const DESTRUCTIVE_COMMAND_IDS: ReadonlySet<string> = new Set(["transform.delete", "tools.deleteFace"]);

export const isDestructive = ({ id }: Pick<Command, "id">): boolean => DESTRUCTIVE_COMMAND_IDS.has(id);

/** What the tools column and agents are offered for the selection; what deletes it comes last. */
export const selectionColumnCommands = (state: DocumentState, ui: UiState): readonly ListedCommand[] =>
  contextualCommands(state)
    .filter(({ when }) => commandVisibleInState(when, ui))
    .toSorted((a, b) => Number(isDestructive(a)) - Number(isDestructive(b)));
