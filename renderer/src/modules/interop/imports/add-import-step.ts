import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import type { RunningJob } from "./import-job.ts";

/** Imports end here when their turn comes while an agent works. */
export function requireNoLease(): void {
  if (leaseBlocksEdits()) throw new Error(leaseBusyMessage());
}

/**
 * Appends the step and waits for the kernel. Answers whether it is in the document then; a step that fails is taken
 * back, and the reason thrown.
 */
export async function addImportStep(
  job: RunningJob,
  step: FeatureRecord,
  selection: readonly SelectionItem[],
): Promise<boolean> {
  requireNoLease();
  const { getState } = documentStore;
  const { features, documentGeneration } = getState();
  if (!getState().commitDocumentChange([...features, step], { selection })) throw new Error(TOOL_IS_ACTIVE);
  const { top } = getState().markHistory();
  const isLastChange = (): boolean => getState().markHistory().top === top;
  const isThere = (): boolean =>
    getState().documentGeneration === documentGeneration && getState().features.some(({ id }) => id === step.id);

  /** What the user has done meanwhile stays, and so does the step while they are in the middle of something. */
  function takeBack(): void {
    if (!isThere() || getState().activeTool || isSketchSessionOpen()) return;
    if (isLastChange()) getState().undo();
    else getState().deleteFeature(step.id);
  }

  let isCancelled = false;
  job.update({ stage: "kernel", fraction: null });
  job.onCancel(() => {
    isCancelled = true;
    if (isLastChange()) {
      getState().cancelKernelWork();
      getState().dismissKernelNotice();
    }
    // The kernel may not have begun yet.
    takeBack();
  });
  await getState().whenSettled();
  if (isCancelled || !isThere()) return false;

  const { evaluation, evaluationError } = getState();
  const error = evaluationError?.message ?? evaluation.errors[step.id];
  if (error === undefined) return true;
  takeBack();
  throw new Error(error);
}
