/*
 * Adds to the document store whether the checks panel is open, closed at first, and its setter.
 */
import { defineStoreSlice } from "#store/document/store-slice.ts";

interface ChecksFields {
  readonly checksPanelOpen: boolean;
  readonly setChecksPanelOpen: (open: boolean) => void;
}

export const checksSlice = defineStoreSlice<ChecksFields>((set) => ({
  checksPanelOpen: false,
  setChecksPanelOpen: (checksPanelOpen) => set({ checksPanelOpen }),
}));
