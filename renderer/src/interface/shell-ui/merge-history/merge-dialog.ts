import { documentStore } from "#store/document/document-store.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";
import { rememberProject } from "#store/document/remember-project.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";

import { mergeSlice } from "./merge-slice.ts";
import type { MergeOptions } from "./merged-history.ts";

interface MergeDialog extends MergeOptions {
  readonly open: boolean;
  readonly merging: boolean;
  /** Why the last merge was refused. */
  readonly error: string | null;
  setOpen(open: boolean): void;
  setKeepSketches(keepSketches: boolean): void;
  setKeepVariables(keepVariables: boolean): void;
  /** Goes on when the dialog is closed meanwhile. */
  merge(): Promise<void>;
}

/** The dialog asks what to keep; its switches stay as they are for as long as the window does. */
export const mergeHistoryDialogStore = createStore<MergeDialog>((set, get) => ({
  open: false,
  merging: false,
  error: null,
  keepSketches: true,
  keepVariables: true,
  setOpen: (open) => set(open ? { open, error: null } : { open }),
  setKeepSketches: (keepSketches) => set({ keepSketches }),
  setKeepVariables: (keepVariables) => set({ keepVariables }),
  async merge() {
    const { merging, keepSketches, keepVariables } = get();
    if (merging) return;
    set({ merging: true, error: null });
    const isStillOpen = rememberProject();
    // The kernel may take a while to end the merge; the next project's dialog neither waits for it nor hears of it.
    const stopFollowing = onOtherProject(() => set({ merging: false }));
    try {
      const result = await mergeSlice.of(documentStore.getState()).mergeHistory({ keepSketches, keepVariables });
      if (!isStillOpen()) return;
      if (result.ok) {
        set({ open: false });
        notify(`History merged: ${result.removedSteps} steps became one. Undo brings them back.`);
      } else if (get().open) set({ error: result.message });
      else notify(result.message, "warning");
    } finally {
      stopFollowing();
      if (isStillOpen()) set({ merging: false });
    }
  },
}));
