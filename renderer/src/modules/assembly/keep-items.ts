import { itemsStore } from "#store/items-store.ts";

/** New components get their Items folders at once; when the edit that needs them is refused, these go again. */
export function keepingItems<Result>(edit: () => Result): Result {
  const before = itemsStore.getState();
  try {
    return edit();
  } catch (error) {
    if (itemsStore.getState().folders !== before.folders) before.setItemsMeta(before);
    throw error;
  }
}
