import { isToolRunning } from "#store/commands/command-availability.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { isOtherDocument } from "#store/document/is-other-document.ts";
import { notify } from "#store/notices.ts";

import { assistantRuntime } from "./assistant-runtime.ts";
import { assistantStore } from "./assistant-store.ts";
import { postNote } from "./local-events.ts";
import { scrubRollbackTarget } from "./turns/turn-review.ts";

const TOOL_IS_OPEN = "Finish or cancel the active tool or sketch first.";

/** Where the slider has put the rollback bar: a tool keeps it there, also when the slider goes back to the end. */
let barOfSlider: string | undefined;

/** Answers false, and tells the user why, when the model has to stay as it is. */
function rollTo(store: DocumentStore, featureId: string | null): boolean {
  store.getState().setRollback(featureId);
  const { activeTool, rollbackBefore } = store.getState();
  if (rollbackBefore === featureId) return true;
  // A held lease tells by itself.
  if (activeTool) notify(TOOL_IS_OPEN, "warning");
  return false;
}

const hidesSteps = (store: DocumentStore): boolean =>
  assistantStore.getState().reviewScrub !== null || barOfSlider === store.getState().rollbackBefore;

/** Ends the review once the whole model is shown again: nothing else would tell that steps of the turn are missing. */
export function keepReview(): void {
  const { store } = assistantRuntime;
  if (store && hidesSteps(store) && !rollTo(store, null)) return;
  endReview();
}

/** Ends the review whatever happens, and shows the whole model again if it can. */
export function endReview(): void {
  const { store } = assistantRuntime;
  if (store && hidesSteps(store)) store.getState().setRollback(null);
  barOfSlider = undefined;
  assistantStore.setState({ review: null, reviewUndoable: false, reviewScrub: null });
}

export function undoTurn(): void {
  const { store } = assistantRuntime;
  if (!store || !assistantStore.getState().reviewUndoable) return;
  const document = store.getState();
  if (isToolRunning(document)) {
    // Undo would take back what was drawn in the sketch.
    notify(TOOL_IS_OPEN, "warning");
    return;
  }
  document.undo();
  // Another agent may hold the document.
  if (!isOtherDocument(store.getState(), document)) return;
  endReview();
  postNote("You undid this turn (Redo brings it back).");
}

/** Shows the model after so many of the turn's steps; null shows all. */
export function scrubReview(position: number | null): void {
  const { store } = assistantRuntime;
  const { review } = assistantStore.getState();
  if (!store || !review) return;
  const target = position === null ? null : scrubRollbackTarget(review, store.getState().features, position);
  if (rollTo(store, target)) barOfSlider = target ?? undefined;
  assistantStore.setState({ reviewScrub: target === null ? null : position });
}
