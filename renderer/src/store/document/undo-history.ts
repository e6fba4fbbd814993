import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";

import type { HistoryMark, HistorySnapshot } from "./document-state.ts";

/** Both with the newest snapshot last. */
export interface UndoHistory {
  readonly undo: readonly HistorySnapshot[];
  readonly redo: readonly HistorySnapshot[];
}

export interface HistoryStep {
  readonly history: UndoHistory;
  /** The document after the step. */
  readonly snapshot: HistorySnapshot;
}

export const EMPTY_HISTORY: UndoHistory = { undo: [], redo: [] };

/** Remembers the document before a change of it. */
export const recordChange = ({ undo }: UndoHistory, before: HistorySnapshot): UndoHistory => ({
  undo: [...undo, snapshotOf(before)],
  redo: [],
});

/** Null when there is nothing to undo. */
export function stepBack({ undo, redo }: UndoHistory, current: HistorySnapshot): HistoryStep | null {
  const snapshot = undo.at(-1);
  return snapshot ? { history: { undo: undo.slice(0, -1), redo: [...redo, snapshotOf(current)] }, snapshot } : null;
}

/** Null when there is nothing to redo. */
export function stepForward({ undo, redo }: UndoHistory, current: HistorySnapshot): HistoryStep | null {
  const snapshot = redo.at(-1);
  return snapshot ? { history: { undo: [...undo, snapshotOf(current)], redo: redo.slice(0, -1) }, snapshot } : null;
}

/** Steps back, or else forward, to the nearest document with these very steps; null when there is none. */
export function stepTo(
  history: UndoHistory,
  current: HistorySnapshot,
  features: HistorySnapshot["features"],
): (HistoryStep & { readonly isBack: boolean }) | null {
  const isBack = history.undo.some((snapshot) => snapshot.features === features);
  const move = isBack ? stepBack : stepForward;
  let step = move(history, current);
  while (step && step.snapshot.features !== features) step = move(step.history, step.snapshot);
  return step && { ...step, isBack };
}

export const markOf = ({ undo }: UndoHistory, generation: number): HistoryMark => ({
  depth: undo.length,
  top: undo.at(-1) ?? null,
  generation,
});

/** Folds the steps since the mark into one; null when there is at most one, or what lies below the mark has changed. */
export function squashSince({ undo, redo }: UndoHistory, { depth, top }: HistoryMark): UndoHistory | null {
  if (undo.length < depth + 2 || (undo[depth - 1] ?? null) !== top) return null;
  return { undo: undo.slice(0, depth + 1), redo };
}

/** Changes the assemblies that undo and redo lead to. */
export function changeAssemblies(
  { undo, redo }: UndoHistory,
  change: (assemblyDocument: AssemblyDocument) => AssemblyDocument,
): UndoHistory {
  const changed = (snapshot: HistorySnapshot): HistorySnapshot => {
    const assemblyDocument = change(snapshot.assemblyDocument);
    return assemblyDocument === snapshot.assemblyDocument ? snapshot : { ...snapshot, assemblyDocument };
  };
  return { undo: mapChanged(undo, changed), redo: mapChanged(redo, changed) };
}

const snapshotOf = ({ features, parameters, checks, assemblyDocument }: HistorySnapshot): HistorySnapshot => ({
  features,
  parameters,
  checks,
  assemblyDocument,
});
