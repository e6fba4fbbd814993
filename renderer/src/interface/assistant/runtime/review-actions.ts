import { isToolRunning } from "#store/commands/command-availability.ts";
import { isOtherDocument } from "#store/document/is-other-document.ts";
import { notify } from "#store/notices.ts";

import { assistantRuntime } from "./assistant-runtime.ts";
import { assistantStore } from "./assistant-store.ts";
import { postNote } from "./local-events.ts";
import { scrubRollbackTarget } from "./turn-review.ts";

/** Ends the review, and shows the whole model again. */
export function keepReview(): void {
  if (assistantStore.getState().reviewScrub !== null) assistantRuntime.store?.getState().setRollback(null);
  assistantStore.setState({ review: null, reviewUndoable: false, reviewScrub: null });
}

export function undoTurn(): void {
  const { store } = assistantRuntime;
  if (!store || !assistantStore.getState().reviewUndoable) return;
  const document = store.getState();
  if (isToolRunning(document)) {
    // Undo would take back what was drawn in the sketch.
    notify("Finish or cancel the active tool or sketch first.", "warning");
    return;
  }
  document.undo();
  // Another agent may hold the document.
  if (!isOtherDocument(store.getState(), document)) return;
  keepReview();
  postNote("You undid this turn (Redo brings it back).");
}

/** Shows the model after so many of the turn's steps; null shows all. */
export function scrubReview(position: number | null): void {
  const { store } = assistantRuntime;
  const { review } = assistantStore.getState();
  if (!store || !review) return;
  const document = store.getState();
  const target = position === null ? null : scrubRollbackTarget(review, document.features, position);
  document.setRollback(target);
  assistantStore.setState({ reviewScrub: target === null ? null : position });
}
