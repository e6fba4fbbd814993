import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

/** For what modules add to a panel: the whole state, anew when the document or its result changes, not with the pointer. */
export function useModelState(): DocumentState {
  useSelected(documentStore, (state) => state.features);
  useSelected(documentStore, (state) => state.parameters);
  useSelected(documentStore, (state) => state.assemblyDocument);
  useSelected(documentStore, (state) => state.evaluation);
  useSelected(documentStore, (state) => state.activeTool !== null);
  return documentStore.getState();
}
