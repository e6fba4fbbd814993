import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { shownPreview } from "#view/scene/inputs-from-state.ts";

/** Files hold the model without what the running tool would make of it, though the view shows that already. */
export function notifyExported(text: string): void {
  const state = documentStore.getState();
  if (state.activeTool === null || shownPreview(state) === null) notify(text);
  else notify(`${text} It lacks the change that is still open: choose Done, then export again.`, "warning");
}
