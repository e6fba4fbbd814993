import { useEffect, useEffectEvent } from "react";

import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import { foldersAround } from "#foundation/model/items/items-meta.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { itemsStore } from "#store/items-store.ts";

import { uiStore } from "../ui-store.ts";

/** Opens the way to a row that a command asks for. A request is used up, so that it isn't met again by the next panel. */
export function useItemRequests(name: "revealRequest" | "renameRequest", onRequest: (key: ItemKey) => void): void {
  const take = useEffectEvent(() => {
    const request = uiStore.getState()[name];
    if (!request) return;
    uiStore.setState({ [name]: null });
    const items = itemsStore.getState();
    for (const folderId of foldersAround(request.key, items)) items.toggleCollapsed(folderId, false);
    setPanelCollapsed("items", false);
    onRequest(request.key);
  });
  useEffect(() => {
    take();
    return uiStore.subscribe(() => take());
  }, []);
}
