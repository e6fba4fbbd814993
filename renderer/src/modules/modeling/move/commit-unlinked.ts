/*
 * Commits a move as a copy that no longer follows its original. The tool is first shown as busy,
 * then the kernel writes the copy from the active features, and the new step is added to the
 * document if this run is still awaited. A failure ends up as a problem on the tool instead.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";

import { UNLINKED_COPY, writeUnlinkedCopy } from "../unlinked-copy/write-unlinked-copy.ts";

import { isMoveTool, moveTransformFields, type MoveTool } from "./state.ts";

/** The tool stays open while the kernel writes the copy; it is dropped when the user has moved on meanwhile. */
export function unlinkedCopyCommit(context: StoreSliceContext): (tool: MoveTool) => Promise<void> {
  const { getState, commitDocument } = context;
  const show = context.tools.updatePreviewTool;
  // Shared by all calls of the returned function, so a later commit makes an earlier one stale.
  let newest: MoveTool | null = null;

  return async (tool) => {
    const kernel = context.kernel();
    if (!kernel) {
      show({ ...tool, problem: "The CAD kernel is still loading." });
      return;
    }
    newest = tool;
    show({ ...tool, unlinking: true, problem: undefined });
    // The run counts only while no newer one has begun and the open tool is a move still marked as
    // unlinking.
    const isAwaited = (): boolean => {
      const { activeTool } = getState();
      return newest === tool && isMoveTool(activeTool) && activeTool.unlinking === true;
    };
    const state = getState();
    try {
      const step = await writeUnlinkedCopy(
        kernel,
        activeFeatures(state.features, state.rollbackBefore),
        moveTransformFields(tool),
        {
          id: state.allocateFeatureId("importStep"),
          name: nextFeatureName(UNLINKED_COPY, state.features),
          sourceName: findBody(state.evaluation, tool.bodyId)?.name ?? "Body",
        },
      );
      if (!isAwaited()) return;
      // The features are read again after the wait, so that steps added meanwhile are kept.
      commitDocument({
        features: [...getState().features, step],
        selection: [{ kind: "body", bodyId: featureBodyId(step.id) }],
      });
    } catch (error) {
      // `tool` is the record as it was passed in, so the busy mark added above isn't carried over.
      if (isAwaited()) show({ ...tool, problem: `The unlinked copy failed: ${errorText(error)}` });
    }
  };
}
