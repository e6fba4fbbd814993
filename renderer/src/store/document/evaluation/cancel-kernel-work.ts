import type { DocumentRuntime, EvaluatedDocument } from "../document-runtime.ts";
import { historyFlags, TAKEN_BACK } from "../document-runtime.ts";
import type { DocumentFields } from "../document-state.ts";
import { replaceDocument } from "../replace-document.ts";
import { recordChange, stepTo } from "../undo-history.ts";

import { CANCELLED } from "./document-evaluation.ts";
import { endTool } from "./tool-preview.ts";

/** Stops what the kernel computes. A change of the document that it was computing for is taken back. */
export function cancelKernelWork(runtime: DocumentRuntime): void {
  const { kernel, activity, documentJob, previewJob, formerPreviewId } = runtime;
  if (!kernel || !activity) return;
  kernel.cancel(activity.jobId, { hard: true });
  if (activity.channel === "preview" && activity.jobId === previewJob?.id) endTool(runtime);
  // Who finishes a tool early waits for its step behind its preview.
  const isForDocument = activity.channel === "document" || activity.jobId === formerPreviewId;
  // A new kernel may merely be getting to know a document whose bodies are there.
  if (!isForDocument || (!documentJob && !runtime.get().evaluationPending)) return;

  // The job may have been one for an older document, with the present one waiting behind it.
  if (documentJob) kernel.cancel(documentJob.id);
  runtime.documentJob = null;
  const { activeTool, features, rollbackBefore } = runtime.get();
  const former = runtime.historyDelegate || activeTool ? null : runtime.lastEvaluated;
  if (former && former.features !== features) {
    takeBack(runtime, former);
  } else if (former && former.rollbackBefore !== rollbackBefore) {
    restore(runtime, former, { kernelNotice: "Computation cancelled; rollback bar moved back." });
  } else {
    runtime.set({ ...CANCELLED, kernelNotice: CANCELLED.evaluationError.message });
  }
}

function takeBack(runtime: DocumentRuntime, former: EvaluatedDocument): void {
  const current = runtime.get();
  const step = stepTo(runtime.undoHistory, current, former.features);
  // Steps that were folded into one since are in neither list; then undo brings the present document back.
  runtime.undoHistory = step?.history ?? recordChange(runtime.undoHistory, current);
  restore(runtime, former, { ...step?.snapshot, kernelNotice: TAKEN_BACK[step?.isBack ? "redo" : "undo"] });
}

function restore(
  runtime: DocumentRuntime,
  { features, parameters, rollbackBefore }: EvaluatedDocument,
  patch: Partial<DocumentFields>,
): void {
  const hasBar = features.some(({ id }) => id === rollbackBefore);
  replaceDocument(runtime, features, {
    parameters,
    ...patch,
    rollbackBefore: hasBar ? rollbackBefore : null,
    history: historyFlags(runtime),
  });
}
