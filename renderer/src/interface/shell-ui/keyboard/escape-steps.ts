import { isCoveredByDialog, registerEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { documentStore } from "#store/document/document-store.ts";

/** Within this time of Done, Escape means the selection: many press both keys in a row, to go on with nothing selected. */
const HABIT_MS = 1000;

/** When Done was pressed for a step that the kernel still tries. */
let finishedAt = -Infinity;

function leaveTool(): boolean {
  const state = documentStore.getState();
  if (!state.activeTool || isCoveredByDialog()) return false;
  if (state.activeTool.phase === "numericEditing") state.endNumericEditing();
  else if (state.isToolFinishing && Date.now() - finishedAt < HABIT_MS) state.leaveTool();
  else state.cancel();
  return true;
}

function leaveSelection(): boolean {
  const state = documentStore.getState();
  if (state.selection.length === 0 && !state.hover) return false;
  state.clearSelection();
  state.setHover(null);
  return true;
}

export function registerEscapeSteps(signal: AbortSignal): void {
  const stop = documentStore.subscribe(({ isToolFinishing }, previous) => {
    if (isToolFinishing && !previous.isToolFinishing) finishedAt = Date.now();
  });
  signal.addEventListener("abort", stop);
  signal.addEventListener("abort", registerEscapeHandler("tool", leaveTool));
  signal.addEventListener("abort", registerEscapeHandler("selection", leaveSelection));
}
