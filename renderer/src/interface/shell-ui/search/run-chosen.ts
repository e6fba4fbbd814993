/*
 * Runs a command on the document store's state, then records it as recent.
 */
import type { Command } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";

export function runChosen(command: Command): void {
  const state = documentStore.getState();
  command.run(state);
  state.pushRecentCommand(command.id);
}
