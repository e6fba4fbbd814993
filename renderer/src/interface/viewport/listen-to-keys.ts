import { documentStore } from "#store/document/document-store.ts";
import { viewportModeOwnsKeyboard } from "#view/extensions/viewport-modes.ts";
import { chooseFilter, filterForKey } from "#view/input/box-selection.ts";

import type { ViewSession } from "./view-session.ts";

/** The keys that the view takes wherever the focus is. Answers the function that ends this. */
export function listenToKeys(session: ViewSession): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  // Before everybody else, since Escape and Tab mean something else without a box.
  window.addEventListener("keydown", (event) => takeBoxKey(session, event), { capture: true, signal });
  window.addEventListener("keydown", (event) => takeSpace(session, event), { signal });
  return () => listening.abort();
}

function takeBoxKey(session: ViewSession, event: KeyboardEvent): void {
  const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
  if (!session.marks.getState().box || ctrlKey || metaKey || altKey) return;
  const filter = filterForKey(session, key, shiftKey);
  if (key === "Escape") session.input.cancelAll(event.timeStamp);
  else if (filter) chooseFilter(session, filter);
  else return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** What has a use for Space itself. */
const TAKES_SPACE = "input, textarea, select, button, a, [contenteditable], [role=menu], [role=dialog], dialog";

function takeSpace(session: ViewSession, event: KeyboardEvent): void {
  const { key, repeat, ctrlKey, metaKey, altKey, target } = event;
  if (key !== " " || repeat || ctrlKey || metaKey || altKey || event.defaultPrevented) return;
  const isTaken = target instanceof Element && target.closest(TAKES_SPACE) !== null;
  const isTyping = documentStore.getState().activeTool?.phase === "numericEditing";
  if (isTaken || isTyping || viewportModeOwnsKeyboard()) return;
  if (session.clicks.lookAtFace()) event.preventDefault();
}
