import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";

/** A button of the panel stays enabled, and says why its command can't run. */
export function runPanelCommand(id: string): void {
  const state = documentStore.getState();
  const command = findCommand(id);
  if (!command) return;
  const { enabled, reason = "Not available now" } = command.availability(state);
  if (enabled) command.run(state);
  else notify(reason, "warning");
}
