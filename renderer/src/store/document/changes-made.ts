import type { DocumentState } from "./document-state.ts";
import type { DocumentStore } from "./document-store.ts";
import { isSketchSessionOpen } from "./sketch-session-probe.ts";

/** Whether a change that the user has made still waits for the kernel to try it. */
export const isBeingChanged = ({ history, isToolFinishing }: DocumentState): boolean =>
  history.isChanging === true || isToolFinishing;

/** Other changes wait for the tool's end, which nobody knows. */
const isSoonChanged = (state: DocumentState): boolean =>
  state.isToolFinishing || (isBeingChanged(state) && !state.activeTool && !isSketchSessionOpen());

/** Resolves once the document holds what the user has just typed or finished, for which it may first be rebuilt. */
export const changesMade = ({ getState, subscribe }: DocumentStore): Promise<void> =>
  new Promise((resolve) => {
    if (!isSoonChanged(getState())) return resolve();
    const stop = subscribe((state) => {
      if (isSoonChanged(state)) return;
      stop();
      resolve();
    });
  });
