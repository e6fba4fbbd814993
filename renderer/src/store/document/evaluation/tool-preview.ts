import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { reuseBodies } from "#foundation/model/evaluation/reuse-bodies.ts";
import { withPartsOnFaces } from "#foundation/model/feature-kinds/maker/parts-on-faces.ts";
import type { EvaluationHandle, EvaluationOutcome, KernelClient } from "#kernel/client/kernel-client.ts";
import {
  isFeatureTool,
  isPickTool,
  type FeatureTool,
  type RegisteredTool,
  type ToolPreview,
} from "#store/tools/active-tool.ts";
import { draftToFeature } from "#store/tools/draft-tools.ts";
import { getTool } from "#store/tools/tool-registry.ts";

import type { DocumentRuntime } from "../document-runtime.ts";

import { activeFeatures } from "./active-features.ts";
import { whenPlaceIsFree } from "./evaluate-in-turn.ts";

/** The id of the step that a running tool shows; the keys of its faces begin with it. */
export const PREVIEW_FEATURE_ID = "__preview_feature__";

/** A tool that may show what it would make. */
export type PreviewTool = FeatureTool | RegisteredTool;

/** Shows the tool in its new state, together with what it would make. */
export function updatePreviewTool(runtime: DocumentRuntime, tool: PreviewTool): void {
  runtime.toolRevision += 1;
  dropCommitCheck(runtime);
  if (provisionalFeature(tool)) {
    runtime.set({ activeTool: { ...tool, previewPending: true } });
    // Several changes in one event make do with one request.
    queueMicrotask(() => evaluatePreview(runtime));
    return;
  }
  dropPreview(runtime);
  runtime.set({
    activeTool: {
      ...tool,
      previewEvaluation: null,
      previewPending: false,
      previewError: null,
      previewErrorRefs: null,
    },
  });
}

/** Keeps what is still being computed for the tool from reaching the next one. */
export function endPreview(runtime: DocumentRuntime): void {
  runtime.toolRevision += 1;
  dropCommitCheck(runtime);
  dropPreview(runtime);
}

/** Closes the tool without a change of the document. */
export function endTool(runtime: DocumentRuntime): void {
  endPreview(runtime);
  if (runtime.get().activeTool) runtime.set({ activeTool: null });
}

/** A step that the user has changed since is not the one to commit, and "Done" may be pressed again at once. */
function dropCommitCheck(runtime: DocumentRuntime): void {
  if (!runtime.commitCheck) return;
  runtime.commitCheck.cancel();
  runtime.commitCheck = null;
  runtime.set({ isToolFinishing: false });
}

function dropPreview(runtime: DocumentRuntime): void {
  const { previewJob } = runtime;
  if (!previewJob) return;
  runtime.kernel?.cancel(previewJob.id);
  runtime.formerPreviewId = previewJob.id;
  runtime.previewJob = null;
}

/** Asks for the tool's newest state, unless a preview is under way: then it follows that one. */
export function evaluatePreview(runtime: DocumentRuntime): void {
  const { kernel, previewJob, commitCheck, toolRevision } = runtime;
  const { activeTool, features, rollbackBefore, evaluation } = runtime.get();
  if (!kernel || previewJob || commitCheck || !activeTool || isPickTool(activeTool) || !activeTool.previewPending)
    return;
  const provisional = provisionalFeature(activeTool);
  if (!provisional) return;

  runtime.lastRevision += 1;
  const job = kernel.evaluate({
    channel: "preview",
    revision: runtime.lastRevision,
    features: withPartsOnFaces([...activeFeatures(features, rollbackBefore), provisional], { features, evaluation }),
    quality: "preview",
    // What would be refused at the end is refused here already.
    commitCheck: [provisional.id],
  });
  runtime.previewJob = job;
  void followPreview(runtime, kernel, job, provisional.id, toolRevision);
}

async function followPreview(
  runtime: DocumentRuntime,
  kernel: KernelClient,
  job: EvaluationHandle,
  featureId: string,
  toolRevision: number,
): Promise<void> {
  const outcome = await job.outcome;
  if (outcome.kind === "superseded") await whenPlaceIsFree(kernel);
  // The tool has ended, or waits for references again.
  if (runtime.previewJob !== job) return;
  runtime.previewJob = null;
  const { activeTool, evaluation } = runtime.get();
  if (!activeTool || isPickTool(activeTool)) return;
  const isNewest = runtime.toolRevision === toolRevision;
  // The kernel goes on while the window takes over what it has just got.
  if (!isNewest) evaluatePreview(runtime);
  const shown = activeTool.previewEvaluation ?? evaluation;
  const preview = previewAfter(outcome, shown, featureId, isNewest);
  if (preview) runtime.set({ activeTool: { ...activeTool, ...preview } });
  // The check would only find the same.
  if (isNewest && typeof preview?.previewError === "string") dropCommitCheck(runtime);
  // Only an outcome that changed nothing leaves the newest state to be asked for again.
  if (isNewest) evaluatePreview(runtime);
}

/** What an outcome changes in the tool: the last good preview stays visible beside the newest error. */
function previewAfter(
  outcome: EvaluationOutcome,
  shown: EvaluationResult,
  featureId: string,
  isNewest: boolean,
): Partial<ToolPreview> | null {
  switch (outcome.kind) {
    case "done":
      return {
        ...(failureOf(outcome.result, featureId) ?? {
          previewEvaluation: reuseBodies(outcome.result, shown),
          previewError: null,
          previewErrorRefs: null,
        }),
        previewPending: !isNewest,
      };
    case "failed":
      return isNewest ? { previewPending: false, previewError: outcome.message } : null;
    case "cancelled":
      return isNewest ? { previewPending: false } : null;
    case "superseded":
      return null;
  }
}

/** What a tool shows when its step failed; null when it didn't. */
export function failureOf(
  { errors, errorRefs }: EvaluationResult,
  featureId: string,
): Pick<ToolPreview, "previewError" | "previewErrorRefs"> | null {
  const error = errors[featureId];
  return error === undefined ? null : { previewError: error, previewErrorRefs: errorRefs?.[featureId] ?? null };
}

/** What is to be said about the step as it is shown now. */
export function warningOfPreview(tool: PreviewTool): string | undefined {
  const step = tool.previewError ? null : provisionalFeature(tool);
  return step ? tool.previewEvaluation?.warnings[step.id] : undefined;
}

/** Null while the tool can't make its step yet, and for tools without a preview. */
const provisionalFeature = (tool: PreviewTool): FeatureRecord | null =>
  isFeatureTool(tool)
    ? draftToFeature(tool.draft, { id: PREVIEW_FEATURE_ID, name: "Preview" })
    : (getTool(tool.kind)?.provisional?.(tool) ?? null);
