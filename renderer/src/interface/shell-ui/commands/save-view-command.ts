/*
 * Offers to save the current view and shows in its label how many places are taken, for instance
 * "Save view (2/…)" with the limit after the slash. Label and availability read the list on each
 * access, so they follow every saved or removed view.
 */
import type { Command } from "#store/commands/command.ts";

import { uiStore } from "../ui-store.ts";
import { MAX_SAVED_VIEWS, TOO_MANY_VIEWS } from "../view-state/saved-views.ts";

import { availableIf } from "./available-if.ts";

export const SAVE_VIEW_COMMAND: Command = {
  id: "view.saveView",
  get label() {
    return `Save view (${uiStore.getState().savedViews.length}/${MAX_SAVED_VIEWS})`;
  },
  group: "view",
  adaptive: false,
  separatorBefore: true,
  keywords: ["camera", "bookmark", "saved views", "store view"],
  // The limit itself is already refused: the last view can be saved while one place is still free.
  availability: () => availableIf(uiStore.getState().savedViews.length < MAX_SAVED_VIEWS, TOO_MANY_VIEWS),
  run: () => void uiStore.getState().saveCurrentView(),
};
