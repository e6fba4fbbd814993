import { defineStoreSlice } from "#store/document/store-slice.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";

import { unlinkedCopyCommit } from "./move/commit-unlinked.ts";
import type { MoveTool } from "./move/state.ts";

/** How a tool changes is a function of its record, in the `state.ts` of its folder; `changeTool` applies it. */
interface ModelingActions {
  beginModelingTool(tool: RegisteredTool): void;
  /** Shows the running tool in a new state, with what it would make. */
  updateModelingTool(tool: RegisteredTool): void;
  commitUnlinkedCopy(tool: MoveTool): Promise<void>;
}

export const modelingSlice = defineStoreSlice<ModelingActions>((_set, _get, context) => ({
  beginModelingTool(tool) {
    context.tools.endPreview();
    context.tools.updatePreviewTool({ ...tool, previewEvaluation: null, previewError: null, previewErrorRefs: null });
  },
  updateModelingTool: context.tools.updatePreviewTool,
  commitUnlinkedCopy: unlinkedCopyCommit(context),
}));
