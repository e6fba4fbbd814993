import type { DocumentState } from "#store/document/document-state.ts";
import { shownPreview } from "#view/scene/inputs-from-state.ts";

/** Whether the view shows what a running tool would make of the model: no file holds that before the tool is done. */
export const hasOpenToolChange = (state: DocumentState): boolean =>
  state.activeTool !== null && shownPreview(state) !== null;
