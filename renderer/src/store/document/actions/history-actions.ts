/*
 * Moves the document back and forth through its history. Changes still being made come before
 * recorded steps: undo gives up the latest of them, and redo may begin it again. Otherwise a
 * snapshot from the history replaces the document. While a delegate is set, undo and redo go to it
 * instead, and squashing is refused.
 */
import { changedHistory, syncHistory, type DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions } from "../document-state.ts";
import { evaluateDocument } from "../evaluation/document-evaluation.ts";
import { refusedByLease } from "../refused-by-lease.ts";
import { replaceDocument } from "../replace-document.ts";
import { markOf, squashSince, stepBack, stepForward } from "../undo-history.ts";

type HistoryActions = Pick<
  DocumentActions,
  "undo" | "redo" | "markHistory" | "squashHistory" | "setHistoryDelegate" | "syncHistory" | "setRollback"
>;

/** The way back from changes, and to earlier steps. */
export function historyActions(runtime: DocumentRuntime): HistoryActions {
  const { get, set } = runtime;

  const takeBackUnderWay = (): boolean => {
    // A Set keeps the order of insertion, so the last entry is the change begun last.
    const change = [...runtime.changesUnderWay].at(-1);
    if (!change) return false;
    runtime.changesUnderWay.delete(change);
    // The depth of the redo list is kept to place this change among the undone steps.
    runtime.takenBack = [...runtime.takenBack, { ...change, redoDepth: runtime.undoHistory.redo.length }];
    syncHistory(runtime);
    change.giveUp();
    return true;
  };

  /** What was undone last is redone first. */
  const beginAgain = (): boolean => {
    const change = runtime.takenBack.at(-1);
    // Taken back at depth 2, a change waits while the list holds 3 steps, since the third was
    // undone later. Once that is redone and the depth is 2 again, the change has its turn.
    if (!change || runtime.undoHistory.redo.length > change.redoDepth) return false;
    const others = runtime.takenBack.slice(0, -1);
    change.again();
    // Assigned after again(), so whatever that call does to the list is replaced by the entries
    // before this one.
    runtime.takenBack = others;
    syncHistory(runtime);
    return true;
  };

  const move = (way: "undo" | "redo"): void => {
    if (refusedByLease()) return;
    if (runtime.historyDelegate) return runtime.historyDelegate[way]();
    if (way === "undo" ? takeBackUnderWay() : beginAgain()) return;
    const moved = (way === "undo" ? stepBack : stepForward)(runtime.undoHistory, get());
    if (!moved) return;
    // The history moves before changedHistory is read, so the flags set with the snapshot match
    // the new position.
    runtime.undoHistory = moved.history;
    replaceDocument(runtime, moved.snapshot.features, { ...moved.snapshot, ...changedHistory(runtime) });
  };

  return {
    undo: () => move("undo"),
    redo: () => move("redo"),
    markHistory: () => markOf(runtime.undoHistory, get().documentGeneration),
    squashHistory(mark) {
      // A mark from before another project was loaded belongs to a history that is gone.
      if (runtime.historyDelegate || mark.generation !== get().documentGeneration) return false;
      const squashed = squashSince(runtime.undoHistory, mark);
      if (!squashed) return false;
      runtime.undoHistory = squashed;
      syncHistory(runtime);
      return true;
    },
    setHistoryDelegate(delegate) {
      runtime.historyDelegate = delegate;
      syncHistory(runtime);
    },
    syncHistory: () => syncHistory(runtime),
    setRollback(featureId) {
      const { features, rollbackBefore, activeTool } = get();
      // An id that no feature has becomes null, which takes the rollback away.
      const bar = features.some(({ id }) => id === featureId) ? featureId : null;
      if (activeTool || refusedByLease() || bar === rollbackBefore) return;
      set({ rollbackBefore: bar, evaluationPending: true });
      evaluateDocument(runtime);
    },
  };
}
