/*
 * Carries changes to the document as a whole into the store: new features, checks, assembly data
 * or another project. Edits that the kernel must evaluate go through commitFeatures, while checks
 * and assembly data are recorded as a step and set directly. Loading records no step; it empties
 * the history and the runtime's leftovers first and then replaces the document's fields together.
 * Methods that can be refused answer false and then leave the document as it was.
 */
import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";

import { commitFeatures } from "../commit-features.ts";
import { changedHistory, historyFlags, recordStep, type DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions, DocumentFields } from "../document-state.ts";
import { rememberEvaluation } from "../evaluation/document-evaluation.ts";
import { endPreview } from "../evaluation/tool-preview.ts";
import { highestFeatureNumber } from "../feature-ids.ts";
import { refusedByLease } from "../refused-by-lease.ts";
import { replaceDocument } from "../replace-document.ts";
import { isToolRunning } from "../tool-running.ts";
import { changeAssemblies, EMPTY_HISTORY } from "../undo-history.ts";

type CommitActions = Pick<
  DocumentActions,
  "commitDocumentChange" | "commitChecks" | "commitAssemblyDocument" | "changeAssemblyForGood" | "loadDocument"
>;

/** Changes of the whole document. */
export function commitActions(runtime: DocumentRuntime): CommitActions {
  const { get, set } = runtime;

  /** Changes what the kernel does not evaluate. */
  const commitBeside = (patch: Partial<Pick<DocumentFields, "checks" | "assemblyDocument">>): void => {
    // The step is recorded while the store still holds the former values. The history fields then
    // go in with the patch, so subscribers never see one without the other.
    recordStep(runtime);
    set({ ...patch, ...changedHistory(runtime) });
  };

  return {
    commitDocumentChange(features, options = {}) {
      const { keepRollback = false, evaluation, followsRenames = false, selection, assemblyDocument } = options;
      if (isToolRunning(runtime) || refusedByLease()) return false;
      // A caller that already has the result for these features hands it over before the commit,
      // so it is on record by the time commitFeatures runs.
      if (evaluation) rememberEvaluation(runtime, features, evaluation);
      const dependents = assemblyDocument && { assemblyDocument };
      commitFeatures(runtime, features, { selection, dependents, followsRenames, clearsRollback: !keepRollback });
      return true;
    },
    commitChecks(checks) {
      if (isToolRunning(runtime) || refusedByLease()) return false;
      // Compared by identity: a new list with equal content still makes a step. The same list
      // makes none, yet the answer is true because nothing was refused.
      if (checks !== get().checks) commitBeside({ checks });
      return true;
    },
    commitAssemblyDocument(patch) {
      if (isToolRunning(runtime) || refusedByLease()) return false;
      const former = get().assemblyDocument;
      const assemblyDocument = { ...former, ...patch };
      // The spread above makes a new object each time, so the parts are compared instead. Without
      // this, an empty patch would become a step of undo.
      const isSame =
        assemblyDocument.assembly === former.assembly &&
        assemblyDocument.motionStudies === former.motionStudies &&
        assemblyDocument.explodeViews === former.explodeViews;
      if (!isSame) commitBeside({ assemblyDocument });
      return true;
    },
    changeAssemblyForGood(change) {
      // The change goes into the history as well as into the present document, and no step is
      // recorded. It must therefore work on any assembly document it is given, not just on the
      // current one.
      runtime.undoHistory = changeAssemblies(runtime.undoHistory, change);
      set({ assemblyDocument: change(get().assemblyDocument) });
    },
    loadDocument(features, options = {}) {
      if (refusedByLease()) return false;
      const { projectName = get().projectName, assemblyDocument = EMPTY_ASSEMBLY_DOCUMENT, mentions } = options;
      const { referenceMeshes = [], parameters = [], checks = [] } = options;
      // This must come before historyFlags is read below, or the new project would start with the
      // flags of the former history.
      runtime.undoHistory = EMPTY_HISTORY;
      // What is still being made was meant for the former project.
      for (const { giveUp } of runtime.changesUnderWay) giveUp();
      runtime.changesUnderWay.clear();
      runtime.takenBack = [];
      runtime.lastEvaluated = null;
      runtime.hiddenWhenGone = [];
      // Numbers that occur in checks, assembly data and mentions count too, not just those of the
      // features that still exist.
      runtime.lastFeatureNumber = highestFeatureNumber(features, [checks, assemblyDocument, mentions]);
      endPreview(runtime);
      runtime.kernel?.leaveProject();
      // The higher generation makes marks of the former project void: one taken at generation 3 no
      // longer squashes anything at 4. Options left out become empty, except the project name,
      // which stays.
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
  };
}
