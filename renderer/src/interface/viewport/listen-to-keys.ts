/*
 * Connects the window's keys to one view session: filter keys while a selection box is drawn,
 * Space to look at a face, and Escape to drop a box or a handle drag. All of it hangs on one abort
 * signal, so a single abort undoes every registration.
 */
import { installEscapeRouting, registerEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { isBarePress } from "#store/commands/key-strings.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewportModeOwnsKeyboard } from "#view/extensions/viewport-modes.ts";
import { chooseFilter, filterForKey } from "#view/input/box-selection.ts";

import type { ViewSession } from "./view-session.ts";

/** The keys that the view takes wherever the focus is. Answers the function that ends this. */
export function listenToKeys(session: ViewSession): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  // Before everybody else, since Tab means something else without a box.
  window.addEventListener("keydown", (event) => takeBoxKey(session, event), { capture: true, signal });
  window.addEventListener("keydown", (event) => takeSpace(session, event), { signal });
  // The routing is installed right here; what the call returns is the function that runs on abort.
  // The Escape handler below works the same way.
  signal.addEventListener("abort", installEscapeRouting(window));
  signal.addEventListener(
    "abort",
    registerEscapeHandler("drag", (event) => cancelBox(session, event) || session.input.revertHandleDrag()),
  );
  return () => listening.abort();
}

/**
 * True ends the Escape handler's "or", so a handle drag is reverted only when there is no box.
 */
function cancelBox(session: ViewSession, { timeStamp }: KeyboardEvent): boolean {
  if (!session.marks.getState().box) return false;
  session.input.cancelAll(timeStamp);
  return true;
}

function takeBoxKey(session: ViewSession, event: KeyboardEvent): void {
  if (!session.marks.getState().box || !isBarePress(event)) return;
  const filter = filterForKey(session, event.key, event.shiftKey);
  // A key that chooses no filter goes on to the other listeners.
  if (!filter) return;
  chooseFilter(session, filter);
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** What has a use for Space itself. */
const TAKES_SPACE = "input, textarea, select, button, a, [contenteditable], [role=menu], [role=dialog], dialog";

function takeSpace(session: ViewSession, event: KeyboardEvent): void {
  const { key, repeat, target } = event;
  if (key !== " " || repeat || !isBarePress(event) || event.defaultPrevented) return;
  const isTaken = target instanceof Element && target.closest(TAKES_SPACE) !== null;
  // A number may be typed for a tool without the focus being in a field.
  const isTyping = documentStore.getState().activeTool?.phase === "numericEditing";
  if (isTaken || isTyping || viewportModeOwnsKeyboard()) return;
  // Space keeps its usual effect unless the session used it.
  if (session.clicks.lookAtFace()) event.preventDefault();
}
