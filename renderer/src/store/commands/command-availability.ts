import type { DocumentState } from "#store/document/document-state.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";

import { ENABLED, type Availability } from "./command.ts";

/** Null when the kernel is ready. */
export function kernelUnavailable({ kernelStatus }: Pick<DocumentState, "kernelStatus">): Availability | null {
  if (kernelStatus === "ready") return null;
  const reason = kernelStatus === "error" ? "The CAD kernel failed to load." : "The CAD kernel is still loading.";
  return { enabled: false, reason };
}

/** A tool or a sketch has the user's clicks, and its card the place for one. */
export const isToolRunning = ({ activeTool }: Pick<DocumentState, "activeTool">): boolean =>
  activeTool !== null || isSketchSessionOpen();

export function undoRedoAvailability(
  { activeTool, history }: Pick<DocumentState, "activeTool" | "history">,
  direction: "undo" | "redo",
): Availability {
  // An open sketch has an undo of its own.
  if (activeTool && !isSketchSessionOpen()) {
    return { enabled: false, reason: "Finish or cancel the running tool first (Enter or Esc)." };
  }
  const isPossible = direction === "undo" ? history.canUndo : history.canRedo;
  return isPossible ? ENABLED : { enabled: false, reason: `Nothing to ${direction}.` };
}
