import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { shownPreview } from "#view/scene/inputs-from-state.ts";

import { openSketchStore } from "../shell-ui/project-file/open-sketch.ts";

/** Files hold the model without what a running tool or an open sketch would make of it, though both are shown. */
export function notifyExported(text: string): void {
  const button = buttonOfOpenChange();
  if (button === null) notify(text);
  else notify(`${text} It lacks the change that is still open: choose ${button}, then export again.`, "warning");
}

function buttonOfOpenChange(): "Done" | "Finish" | null {
  const state = documentStore.getState();
  const { step } = openSketchStore.getState();
  // Nothing is made of a new sketch yet.
  if (step && state.features.some(({ id }) => id === step.id)) return "Finish";
  return state.activeTool !== null && shownPreview(state) !== null ? "Done" : null;
}
