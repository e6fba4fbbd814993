import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";

import { evaluateDocument, rememberEvaluation } from "../../evaluation/document-evaluation.ts";
import { endPreview } from "../../evaluation/tool-preview.ts";
import { commitFeatures } from "../commit-features.ts";
import { changedHistory, historyFlags, recordStep, syncHistory, type DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions, DocumentFields } from "../document-state.ts";
import { refusedByLease } from "../edit-guard.ts";
import { highestFeatureNumber } from "../feature-ids.ts";
import { replaceDocument } from "../replace-document.ts";
import { isToolRunning } from "../tool-running.ts";
import { changeAssemblies, EMPTY_HISTORY, markOf, squashSince, stepBack, stepForward } from "../undo-history.ts";

type HistoryActions = Pick<
  DocumentActions,
  | "commitDocumentChange"
  | "commitChecks"
  | "commitAssemblyDocument"
  | "changeAssemblyForGood"
  | "loadDocument"
  | "undo"
  | "redo"
  | "markHistory"
  | "squashHistory"
  | "setHistoryDelegate"
  | "syncHistory"
  | "setRollback"
>;

/** Changes of the whole document, and the way back from them. */
export function historyActions(runtime: DocumentRuntime): HistoryActions {
  const { get, set } = runtime;

  const takeBackUnderWay = (): boolean => {
    const change = [...runtime.changesUnderWay].at(-1);
    if (!change) return false;
    runtime.changesUnderWay.delete(change);
    runtime.takenBack = [...runtime.takenBack, { ...change, redoDepth: runtime.undoHistory.redo.length }];
    syncHistory(runtime);
    change.giveUp();
    return true;
  };

  /** What was undone last is redone first. */
  const beginAgain = (): boolean => {
    const change = runtime.takenBack.at(-1);
    if (!change || runtime.undoHistory.redo.length > change.redoDepth) return false;
    const others = runtime.takenBack.slice(0, -1);
    change.again();
    runtime.takenBack = others;
    syncHistory(runtime);
    return true;
  };

  const move = (step: typeof stepBack, byDelegate: "undo" | "redo"): void => {
    if (refusedByLease()) return;
    if (runtime.historyDelegate) {
      runtime.historyDelegate[byDelegate]();
      return;
    }
    if (byDelegate === "undo" ? takeBackUnderWay() : beginAgain()) return;
    const moved = step(runtime.undoHistory, get());
    if (!moved) return;
    runtime.undoHistory = moved.history;
    replaceDocument(runtime, moved.snapshot.features, { ...moved.snapshot, ...changedHistory(runtime) });
  };

  /** Changes what the kernel does not evaluate. */
  const commitBeside = (patch: Partial<Pick<DocumentFields, "checks" | "assemblyDocument">>): void => {
    recordStep(runtime);
    set({ ...patch, ...changedHistory(runtime) });
  };

  return {
    commitDocumentChange(features, options = {}) {
      const { keepRollback = false, evaluation, followsRenames = false, selection, assemblyDocument } = options;
      if (isToolRunning(runtime) || refusedByLease()) return false;
      if (evaluation) rememberEvaluation(runtime, features, evaluation);
      const dependents = assemblyDocument && { assemblyDocument };
      commitFeatures(runtime, features, { selection, dependents, followsRenames, clearsRollback: !keepRollback });
      return true;
    },
    commitChecks(checks) {
      if (isToolRunning(runtime) || refusedByLease()) return false;
      if (checks !== get().checks) commitBeside({ checks });
      return true;
    },
    commitAssemblyDocument(patch) {
      if (isToolRunning(runtime) || refusedByLease()) return false;
      const former = get().assemblyDocument;
      const assemblyDocument = { ...former, ...patch };
      const isSame =
        assemblyDocument.assembly === former.assembly &&
        assemblyDocument.motionStudies === former.motionStudies &&
        assemblyDocument.explodeViews === former.explodeViews;
      if (!isSame) commitBeside({ assemblyDocument });
      return true;
    },
    changeAssemblyForGood(change) {
      runtime.undoHistory = changeAssemblies(runtime.undoHistory, change);
      set({ assemblyDocument: change(get().assemblyDocument) });
    },
    loadDocument(features, options = {}) {
      if (refusedByLease()) return false;
      const { projectName = get().projectName, assemblyDocument = EMPTY_ASSEMBLY_DOCUMENT, mentions } = options;
      const { referenceMeshes = [], parameters = [], checks = [] } = options;
      runtime.undoHistory = EMPTY_HISTORY;
      // What is still being made was meant for the former project.
      for (const { giveUp } of runtime.changesUnderWay) giveUp();
      runtime.changesUnderWay.clear();
      runtime.takenBack = [];
      runtime.lastEvaluated = null;
      runtime.hiddenWhenGone = [];
      runtime.lastFeatureNumber = highestFeatureNumber(features, [checks, assemblyDocument, mentions]);
      endPreview(runtime);
      runtime.kernel?.leaveProject();
      replaceDocument(runtime, features, {
        projectName,
        referenceMeshes,
        parameters,
        checks,
        assemblyDocument,
        documentGeneration: get().documentGeneration + 1,
        history: historyFlags(runtime),
        activeTool: null,
        selection: [],
        hover: null,
        kernelNotice: null,
        hiddenBodyIds: [],
        isolatedBodyIds: null,
        sketchVisibility: {},
        evaluation: EMPTY_EVALUATION,
        rollbackBefore: null,
      });
      return true;
    },
    undo: () => move(stepBack, "undo"),
    redo: () => move(stepForward, "redo"),
    markHistory: () => markOf(runtime.undoHistory, get().documentGeneration),
    squashHistory(mark) {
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
      const bar = features.some(({ id }) => id === featureId) ? featureId : null;
      if (activeTool || refusedByLease() || bar === rollbackBefore) return;
      set({ rollbackBefore: bar, evaluationPending: true });
      evaluateDocument(runtime);
    },
  };
}
