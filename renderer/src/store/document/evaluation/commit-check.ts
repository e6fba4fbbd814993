import { isBooleanResult } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { isPickTool } from "#store/tools/active-tool.ts";

import { commitFeatures } from "../commit-features.ts";
import type { DocumentRuntime } from "../document-runtime.ts";

import { activeFeatures } from "./active-features.ts";
import { evaluateInTurn } from "./evaluate-in-turn.ts";
import { endPreview, evaluatePreview, failureOf } from "./tool-preview.ts";

/**
 * Appends the running tool's step. One that changes existing bodies is tried first: when it fails, or leaves a body that
 * is no valid solid, the tool stays open and shows why.
 */
export function commitCheckedFeature(
  runtime: DocumentRuntime,
  feature: FeatureRecord,
  selection: readonly SelectionItem[],
): void {
  const { kernel } = runtime;
  if (!kernel || !isBooleanResult(feature)) {
    commitFeatures(runtime, [...runtime.get().features, feature], { selection });
    return;
  }
  void checkAndCommit(runtime, kernel, feature, selection);
}

/** Begins another tool. What only waits for the kernel to try it is done to the user, and stays. */
export function makeRoomForTool(runtime: DocumentRuntime): void {
  runtime.commitCheck?.commitNow();
  for (const { makeNow } of runtime.changesUnderWay) makeNow?.();
  endPreview(runtime);
}

async function checkAndCommit(
  runtime: DocumentRuntime,
  kernel: KernelClient,
  feature: FeatureRecord,
  selection: readonly SelectionItem[],
): Promise<void> {
  const { features, rollbackBefore } = runtime.get();
  runtime.lastRevision += 1;
  const check = {
    ...evaluateInTurn(kernel, {
      channel: "preview",
      revision: runtime.lastRevision,
      features: [...activeFeatures(features, rollbackBefore), feature],
      commitCheck: [feature.id],
    }),
    // The next tool has begun with the selection as it is.
    commitNow: () => commitFeatures(runtime, [...features, feature]),
  };
  runtime.commitCheck = check;
  runtime.set({ isToolFinishing: true });
  const outcome = await check.outcome;
  // The tool has changed or ended.
  if (runtime.commitCheck !== check) return;
  runtime.commitCheck = null;
  runtime.set({ isToolFinishing: false });

  const state = runtime.get();
  const isCurrent = state.features === features && state.rollbackBefore === rollbackBefore;
  const result = outcome.kind === "done" ? outcome.result : undefined;
  const failure = result && failureOf(result, feature.id);
  if (isCurrent && outcome.kind !== "cancelled" && !failure) {
    // Without a result the step is evaluated with the document, which then tells what is wrong.
    commitFeatures(runtime, [...features, feature], { selection, result });
    return;
  }
  const { activeTool } = state;
  if (isCurrent && failure && activeTool && !isPickTool(activeTool)) {
    runtime.set({ activeTool: { ...activeTool, ...failure, previewPending: false } });
  }
  // Previews waited for the check.
  evaluatePreview(runtime);
}
