/*
 * Adds one flag to the document store, whether the explode panel is open, and lets other code read
 * and set it without handling the slice itself.
 */
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { defineStoreSlice } from "#store/document/store-slice.ts";

interface ExplodePanelFields {
  readonly explodePanelOpen: boolean;
  readonly setExplodePanelOpen: (open: boolean) => void;
}

export const explodePanelSlice = defineStoreSlice<ExplodePanelFields>((set) => ({
  explodePanelOpen: false,
  setExplodePanelOpen: (explodePanelOpen) => set({ explodePanelOpen }),
}));

/**
 * Works as a selector when given a state, otherwise reads the current one.
 */
export const isExplodePanelOpen = (state: DocumentState = documentStore.getState()): boolean =>
  explodePanelSlice.of(state).explodePanelOpen;

export const setExplodePanelOpen = (open: boolean): void =>
  explodePanelSlice.of(documentStore.getState()).setExplodePanelOpen(open);
