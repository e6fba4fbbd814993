/*
 * Keeps in the store whether the part library panel is open; it starts closed, and makerUiModule
 * reads the flag.
 */
import { defineStoreSlice } from "#store/document/store-slice.ts";

interface MakerFields {
  readonly partLibraryOpen: boolean;
  readonly setPartLibraryOpen: (open: boolean) => void;
}

export const makerStoreSlice = defineStoreSlice<MakerFields>((set) => ({
  partLibraryOpen: false,
  setPartLibraryOpen: (partLibraryOpen) => set({ partLibraryOpen }),
}));
