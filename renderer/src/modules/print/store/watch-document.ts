/*
 * Ties the print mode to the document: edits schedule, postpone or resume the analysis, a ranking
 * follows its body, and a selected face answers a pending placement. Both subscriptions compare
 * the new state with the former one by identity, so just the parts that were replaced cause work.
 */
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";

import { postponeAnalysis, resumeAnalysis, scheduleAnalysis, stopAnalysing } from "./analysis-runs.ts";
import { closeOrient, placeOnPlate, setPlacePicking, startAutoOrient } from "./placing.ts";
import { printStore } from "./print-store.ts";

export function watchDocument(): void {
  documentStore.subscribe((state, former) => {
    // Another document makes the old report meaningless, so it is cleared at once, not when the
    // next one arrives.
    if (state.documentGeneration !== former.documentGeneration) {
      stopAnalysing();
      // Not even until the next analysis is through.
      printStore.setState({
        progress: null,
        report: null,
        reportEvaluation: null,
        error: null,
        focusedFindingId: null,
      });
      scheduleAnalysis();
    }
    // One branch at most runs per change. A new evaluation comes first, since it schedules anyway
    // and makes the end of the pending state need no resume of its own.
    if (state.evaluation !== former.evaluation) {
      scheduleAnalysis();
      // Stays after the scheduling: a ranking that starts again postpones what was just scheduled.
      followOrientedBody(state, former);
    } else if (state.assemblyDocument.assembly !== former.assemblyDocument.assembly) scheduleAnalysis();
    // Its gaps would hold up the next edit, and are those of a model that is gone.
    else if (!former.evaluationPending && state.evaluationPending) postponeAnalysis();
    else if (former.evaluationPending && !state.evaluationPending) resumeAnalysis();
    if (state.selection !== former.selection) takePickedFace(state, former);
  });
  // Folders decide which bodies print together.
  itemsStore.subscribe(({ parent, folders }, former) => {
    // Without components, folders don't matter and moving items between them costs no analysis.
    const isAssembly = documentStore.getState().assemblyDocument.assembly.components.length > 0;
    if (isAssembly && (parent !== former.parent || folders !== former.folders)) scheduleAnalysis();
  });
}

/**
 * Closes the ranking when its body is gone and starts it again when the mesh is another one. An
 * edit elsewhere that keeps the mesh leaves the candidates as they are.
 */
function followOrientedBody({ evaluation }: DocumentState, former: DocumentState): void {
  const { orient } = printStore.getState();
  if (!orient) return;
  const body = findBody(evaluation, orient.bodyId);
  if (!body) closeOrient();
  else if (body.mesh !== findBody(former.evaluation, body.id)?.mesh) void startAutoOrient(body.id);
}

function takePickedFace({ selection }: DocumentState, former: DocumentState): void {
  const { placePicking } = printStore.getState();
  if (placePicking === null) return;
  // Clearing the selection is how the user gives up picking.
  if (selection.length === 0) return setPlacePicking(null);
  // A tap adds the face to the body that is selected, where a click replaces it.
  const [item, another] = selection.filter((each) => !former.selection.includes(each));
  // Anything but exactly one new face is passed over and the wait goes on, as when a body or
  // several items are selected at once.
  if (item?.kind !== "face" || another) return;
  if (item.bodyId === placePicking) placeOnPlate(item.bodyId, item.faceKey);
  else notify("Pick a face of the body being placed.", "warning");
}
