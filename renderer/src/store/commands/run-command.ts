import { documentStore } from "#store/document/document-store.ts";

import { findCommand } from "./command-registry.ts";

/** Runs a command for the user and remembers it as recent; answers false for one that is missing or not available. */
export function runCommandIfEnabled(id: string): boolean {
  const state = documentStore.getState();
  const command = findCommand(id);
  if (!command?.availability(state).enabled) return false;
  command.run(state);
  state.pushRecentCommand(id);
  return true;
}
