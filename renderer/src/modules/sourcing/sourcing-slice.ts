/*
 * Holds whether the online parts panel is open, at first closed, and offers the adding of a
 * catalogue part as a store action. The action supplies the slice's context itself, so callers
 * pass just the download and a picked face or null.
 */
import { defineStoreSlice } from "#store/document/store-slice.ts";

import { addCataloguePart } from "./add-part.ts";
import type { PartDownload } from "./catalogue/download.ts";
import type { PickedFace } from "./place-in-hole.ts";

interface SourcingFields {
  readonly onlinePartsOpen: boolean;
  readonly setOnlinePartsOpen: (open: boolean) => void;
  readonly addCataloguePart: (download: PartDownload, hole: PickedFace | null) => Promise<boolean>;
}

export const sourcingStoreSlice = defineStoreSlice<SourcingFields>((set, _get, context) => ({
  onlinePartsOpen: false,
  setOnlinePartsOpen: (onlinePartsOpen) => set({ onlinePartsOpen }),
  addCataloguePart: (download, hole) => addCataloguePart(context, download, hole),
}));
