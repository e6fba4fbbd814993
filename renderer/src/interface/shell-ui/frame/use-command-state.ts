import { useSyncExternalStore } from "react";

import { isPosed, poseStore } from "#store/assembly/live-pose.ts";
import { changedBesides } from "#store/document/changed-besides.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { editLeaseStore } from "#store/edit-lease.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

let settled = documentStore.getState();

function settledState(): DocumentState {
  const state = documentStore.getState();
  if (changedBesides(["hover", "kernelActivity"], state, settled)) settled = state;
  return settled;
}

/** For what shows commands: renders again when their availability may have changed, but not with the pointer or the kernel's progress. */
export function useCommandState(): DocumentState {
  useSelected(editLeaseStore, ({ lease }) => lease !== null);
  useSelected(poseStore, isPosed);
  useSelected(preferencesStore, (preferences) => preferences);
  return useSyncExternalStore(documentStore.subscribe, settledState);
}
