/*
 * Connects a kernel client to the document: drops what belonged to the former client, listens to
 * the new one, then requests the document and the preview of a running tool that is no pick tool.
 * Status reports are copied into the record, and one that turns ready starts an evaluation that is
 * still waiting without a job.
 */
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { KernelStatus } from "#kernel/library/kernel-status.ts";
import { isPickTool } from "#store/tools/active-tool.ts";

import type { DocumentRuntime } from "../document-runtime.ts";

import { evaluateDocument } from "./document-evaluation.ts";
import { activityListener, queryListener } from "./kernel-activity.ts";
import { LatestResults } from "./latest-results.ts";
import { updatePreviewTool } from "./tool-preview.ts";

/** From now on the client evaluates the document, and what the running tool shows. */
export function attachKernel(runtime: DocumentRuntime, client: KernelClient): void {
  // Must come before detachKernel is replaced below, or the former client's listeners would go on
  // patching the record.
  runtime.detachKernel();
  runtime.kernel = client;
  runtime.evaluations = new LatestResults();
  // An outcome of the former client's job no longer matches documentJob and is ignored.
  runtime.documentJob = null;
  runtime.previewJob = null;
  const stopActivity = client.onActivity(activityListener(runtime));
  const stopQuery = client.onQuery(queryListener(runtime));
  const stopStatus = client.onStatus((status) => followStatus(runtime, status));
  runtime.detachKernel = () => {
    stopActivity();
    stopQuery();
    stopStatus();
  };

  evaluateDocument(runtime);
  const { activeTool } = runtime.get();
  if (activeTool && !isPickTool(activeTool)) updatePreviewTool(runtime, activeTool);
}

function followStatus(runtime: DocumentRuntime, { status, message, progress, loadMs, notice }: KernelStatus): void {
  // Read before the patch, after which kernelStatus would equal the new status and becameReady
  // could not be true.
  const { kernelStatus, evaluationPending } = runtime.get();
  runtime.set({
    kernelStatus: status,
    kernelMessage: message,
    kernelProgress: progress,
    kernelLoadMs: loadMs,
    ...(notice !== undefined && { kernelNotice: notice }),
    ...(status === "error" && {
      // An earlier notice says that the kernel works again.
      kernelNotice: null,
      evaluationPending: false,
      ...(evaluationPending && { evaluationError: { code: "failed", message } }),
    }),
  });
  const becameReady = status === "ready" && kernelStatus !== "ready";
  if (becameReady && evaluationPending && !runtime.documentJob) evaluateDocument(runtime);
}
