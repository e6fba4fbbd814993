/*
 * Passes an action on to the session store according to its kind; a tool run that fails ends in a
 * notice.
 */
import { sketchSessionStore } from "../session/store.ts";

import type { StrokeAction } from "./stroke-action.ts";

/** One step of the open sketch's history, or a notice. */
export async function applyStrokeAction(action: StrokeAction): Promise<void> {
  const store = sketchSessionStore.getState();
  if (action.kind === "none") store.setNotice(action.notice);
  else if (action.kind === "erase") {
    // The deletion takes no ids, so the selection has to be set before it.
    store.select(action.ids);
    await store.deleteSelection();
  } else if (!(await store.runTool(action.tool, action.inputs, action.options))) {
    store.setNotice(`The ${action.label.toLowerCase()} could not be added.`);
  }
}
