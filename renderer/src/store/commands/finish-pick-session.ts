import type { DocumentState } from "#store/document/document-state.ts";
import { notify } from "#store/notices.ts";
import { advancePickSession, pickedItems } from "#store/picking/pick-session.ts";
import { isPickTool } from "#store/tools/active-tool.ts";

import { getCommand } from "./command-registry.ts";

/** What Next does: it goes on to the next step or, after the last one, runs the command on what was picked. */
export function finishPickSession(state: DocumentState): void {
  const { activeTool } = state;
  if (!isPickTool(activeTool)) return;
  const { session, done } = advancePickSession(activeTool);
  if (!done) {
    state.updatePickSession((current) => advancePickSession(current).session);
    return;
  }
  // One body may be picked twice: as a tool first, and then as the target in place of another.
  const selection = [...new Map(pickedItems(session).map((item) => [JSON.stringify(item), item])).values()];
  state.cancel();
  state.setSelection(selection);

  const command = getCommand(session.commandId);
  if (!command) return;
  const picked: DocumentState = { ...state, activeTool: null, selection };
  const { enabled, reason = "The tool cannot start." } = command.availability(picked);
  if (enabled) command.run(picked);
  else notify(reason, "warning");
}
