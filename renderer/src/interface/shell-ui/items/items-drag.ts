/*
 * Carries item keys through a native drag as JSON under a MIME type of its own, and files them
 * into a folder where they land. A drop handler asks carriesItems first, then hands the result of
 * droppedKeys to fileItems, which the menu calls too, without a drag.
 */
import type { DragEvent } from "react";

import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import { leaseBlocksEdits, leaseBusyMessage } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { notify } from "#store/notices.ts";

const ITEMS_TYPE = "application/x-orvk-items";

export function dragItems({ dataTransfer }: DragEvent, keys: readonly ItemKey[]): void {
  dataTransfer.setData(ITEMS_TYPE, JSON.stringify(keys));
  dataTransfer.effectAllowed = "move";
}

/**
 * While a drag hovers, browsers show its types but not its data, so this looks at the type alone.
 */
export const carriesItems = ({ dataTransfer }: DragEvent): boolean => dataTransfer.types.includes(ITEMS_TYPE);

/** A drag can come from any program, so only keys that the panel knows count. */
export function droppedKeys({ dataTransfer }: DragEvent, known: readonly ItemKey[]): readonly ItemKey[] {
  try {
    const data: unknown = JSON.parse(dataTransfer.getData(ITEMS_TYPE));
    // Filtering the known keys rather than the dropped ones removes duplicates and gives the order
    // of known.
    return Array.isArray(data) ? known.filter((key) => data.includes(key)) : [];
  } catch {
    return [];
  }
}

/** Null is the top. */
export function fileItems(keys: readonly ItemKey[], folderId: string | null): void {
  if (keys.length === 0 || itemsStore.getState().moveToFolder(keys, folderId)) return;
  notify(leaseBlocksEdits() ? leaseBusyMessage() : "A folder cannot be moved into itself.", "warning");
}
