/*
 * Carries the saved views between the UI store and the project's file, and reports a change
 * whenever the list in the store is replaced by another one.
 */
import type { ProjectFileSaver } from "#store/project-file/saver-registry.ts";

import { uiStore } from "../ui-store.ts";

import { parseSavedViews } from "./saved-views.ts";
import { savedViewStateOf } from "./view-state-parts.ts";

export const savedViewsSaver: ProjectFileSaver = {
  id: "shell-ui.savedViews",
  order: 400,
  save() {
    const { savedViews } = uiStore.getState();
    // No views add no key; load reads the absent key as an empty list.
    return savedViews.length === 0 ? {} : { viewState: { savedViews } };
  },
  load: (project) => uiStore.getState().setSavedViews(parseSavedViews(savedViewStateOf(project).savedViews)),
  subscribe: (onChange) =>
    uiStore.subscribe((state, before) => {
      if (state.savedViews !== before.savedViews) onChange();
    }),
};
