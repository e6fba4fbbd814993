import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { EvaluationHandle, KernelActivity, KernelClient, Unsubscribe } from "#kernel/client/kernel-client.ts";
import type { Store } from "#store/observable.ts";

import type { DocumentFields, DocumentState, HistoryDelegate } from "./document-state.ts";
import type { DetachedEvaluation } from "./evaluation/evaluate-in-turn.ts";
import { LatestResults } from "./evaluation/latest-results.ts";
import { EMPTY_HISTORY, recordChange, type UndoHistory } from "./undo-history.ts";

/** The document that the shown evaluation belongs to: a cancelled computation goes back to it. */
export type EvaluatedDocument = Pick<DocumentFields, "features" | "parameters" | "rollbackBefore">;

/** One that takes a while to be made. */
export interface ChangeUnderWay {
  /** Takes it back. */
  readonly giveUp: () => void;
  /** Begins it anew. */
  readonly again: () => void;
  /** Makes it at once, untried, because a tool begins; absent until it is known what it changes. */
  makeNow?: () => void;
}

/** What a store keeps beside its record, for its actions and for the evaluation; no subscriber sees it. */
export interface DocumentRuntime extends Pick<Store<DocumentState>, "subscribe"> {
  readonly get: () => DocumentState;
  readonly set: (patch: Partial<DocumentFields>) => void;

  undoHistory: UndoHistory;
  historyDelegate: HistoryDelegate | null;
  /** The latest is the last. */
  readonly changesUnderWay: Set<ChangeUnderWay>;
  /** Those that undo took back, the latest last, each with the number of other steps that redo had then. */
  takenBack: readonly (ChangeUnderWay & { readonly redoDepth: number })[];
  /** The selection that the last commit left behind. */
  committedSelection: readonly SelectionItem[] | null;
  /** Bodies that were hidden when they vanished, and are to be hidden when they come back. */
  hiddenWhenGone: readonly string[];
  /** The highest number that a step's id has had. */
  lastFeatureNumber: number;

  kernel: KernelClient | null;
  detachKernel: Unsubscribe;
  /** What the kernel is doing, whoever asked for it. */
  activity: KernelActivity | null;
  /** Counts the requests to the kernel. */
  lastRevision: number;
  evaluations: LatestResults;
  documentJob: EvaluationHandle | null;
  lastEvaluated: EvaluatedDocument | null;

  /** Raised whenever the tool is changed, begun or ended. */
  toolRevision: number;
  previewJob: EvaluationHandle | null;
  /** The last one that nobody waits for any more; the kernel may still be at it. */
  formerPreviewId: number | null;
  /** The check of the running tool's step before its commit. */
  commitCheck: (DetachedEvaluation & { readonly commitNow: () => void }) | null;
}

export const createRuntime = (
  access: Pick<DocumentRuntime, "get" | "set" | "subscribe">,
  lastFeatureNumber: number,
): DocumentRuntime => ({
  ...access,
  undoHistory: EMPTY_HISTORY,
  historyDelegate: null,
  changesUnderWay: new Set(),
  takenBack: [],
  committedSelection: null,
  hiddenWhenGone: [],
  lastFeatureNumber,
  kernel: null,
  detachKernel: () => {},
  activity: null,
  lastRevision: 0,
  evaluations: new LatestResults(),
  documentJob: null,
  lastEvaluated: null,
  toolRevision: 0,
  previewJob: null,
  formerPreviewId: null,
  commitCheck: null,
});

/** Before a change of the document, which undo is to take back. */
export function recordStep(runtime: DocumentRuntime): void {
  runtime.undoHistory = recordChange(runtime.undoHistory, runtime.get());
  // Several that redo has begun again land one after the other.
  if (runtime.changesUnderWay.size === 0) runtime.takenBack = [];
}

/** What undo and redo would do now. */
export function historyFlags({
  historyDelegate,
  undoHistory,
  changesUnderWay,
  takenBack,
}: DocumentRuntime): DocumentFields["history"] {
  const isChanging = changesUnderWay.size > 0;
  const can = historyDelegate
    ? { canUndo: historyDelegate.canUndo(), canRedo: historyDelegate.canRedo() }
    : { canUndo: undoHistory.undo.length > 0 || isChanging, canRedo: undoHistory.redo.length + takenBack.length > 0 };
  return isChanging ? { ...can, isChanging } : can;
}

/** After a change of what undo and redo would do, but not of the document. */
export const syncHistory = (runtime: DocumentRuntime): void => runtime.set({ history: historyFlags(runtime) });

/** Names what brings a change back whose computation was cancelled. */
export const TAKEN_BACK = {
  undo: "Computation cancelled. Undo brings the change back.",
  redo: "Computation cancelled. Redo brings the change back.",
} as const;

/** For every change of the undo history: undo and redo no longer do what was said of them. */
export function changedHistory(runtime: DocumentRuntime): Pick<Partial<DocumentFields>, "history" | "kernelNotice"> {
  const { kernelNotice } = runtime.get();
  const isOver = kernelNotice === TAKEN_BACK.undo || kernelNotice === TAKEN_BACK.redo;
  return { history: historyFlags(runtime), ...(isOver && { kernelNotice: null }) };
}
