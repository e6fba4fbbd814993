import { defineStoreSlice } from "#store/document/store-slice.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";

interface ModelingActions {
  /** Shows the running tool in a new state, with what it would make. */
  updateModelingTool(tool: RegisteredTool): void;
}

export const modelingSlice = defineStoreSlice<ModelingActions>((_set, _get, { tools }) => ({
  updateModelingTool: tools.updatePreviewTool,
}));
