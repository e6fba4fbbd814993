import { isCoveredByDialog, registerEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { documentStore } from "#store/document/document-store.ts";

function leaveTool(): boolean {
  const state = documentStore.getState();
  if (!state.activeTool || isCoveredByDialog()) return false;
  if (state.isToolFinishing) {
    // To the user it is over: the key means what it will mean once the kernel has tried the step.
    state.leaveTool();
    return false;
  }
  if (state.activeTool.phase === "numericEditing") state.endNumericEditing();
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
  signal.addEventListener("abort", registerEscapeHandler("tool", leaveTool));
  signal.addEventListener("abort", registerEscapeHandler("selection", leaveSelection));
}
