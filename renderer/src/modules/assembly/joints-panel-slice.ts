/*
 * Keeps in the document store whether the Joints panel is open, closed at first, with a reader for
 * a given state.
 */
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { defineStoreSlice } from "#store/document/store-slice.ts";

interface JointsPanelFields {
  readonly jointsPanelOpen: boolean;
  readonly setJointsPanelOpen: (open: boolean) => void;
}

export const jointsPanelSlice = defineStoreSlice<JointsPanelFields>((set) => ({
  jointsPanelOpen: false,
  setJointsPanelOpen: (jointsPanelOpen) => set({ jointsPanelOpen }),
}));

export const isJointsPanelOpen = (state: DocumentState): boolean => jointsPanelSlice.of(state).jointsPanelOpen;

/**
 * Looks the slice up in the present state at each call, so it also works outside of a component.
 */
export const setJointsPanelOpen = (open: boolean): void =>
  jointsPanelSlice.of(documentStore.getState()).setJointsPanelOpen(open);
