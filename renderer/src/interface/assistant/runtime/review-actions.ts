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
  keepReview();
  store.getState().undo();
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
