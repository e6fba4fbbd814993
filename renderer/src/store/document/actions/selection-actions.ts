/*
 * Sets selection, hover and visibility straight in the store, without a step of undo. Items are
 * matched by selectionItemsEqual, since equal picks can be different objects. Lists are replaced
 * and not altered in place, and selectionFromCommit depends on this: it recognises a commit's
 * selection by identity.
 */
import { selectionItemsEqual, type SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { DocumentRuntime } from "../document-runtime.ts";
import type { DocumentActions } from "../document-state.ts";

type SelectionActions = Pick<
  DocumentActions,
  | "select"
  | "setSelection"
  | "toggle"
  | "clearSelection"
  | "setHover"
  | "selectionFromCommit"
  | "hideBodies"
  | "showBodies"
  | "showAllBodies"
  | "setIsolatedBodyIds"
  | "setSketchVisible"
>;

/** What is selected and what is shown; none of it is a matter of undo. */
export function selectionActions(runtime: DocumentRuntime): SelectionActions {
  const { get, set } = runtime;
  const isSelected = (item: SelectionItem): boolean =>
    get().selection.some((other) => selectionItemsEqual(other, item));

  return {
    select(item, { additive = false } = {}) {
      // Adding an item that is already selected sets nothing, so the list holds no duplicates and
      // subscribers are not called.
      if (!additive) set({ selection: [item] });
      else if (!isSelected(item)) set({ selection: [...get().selection, item] });
    },
    // The copy keeps later changes to the caller's array out of the store.
    setSelection: (items) => set({ selection: [...items] }),
    toggle(item) {
      const { selection } = get();
      set({
        selection: isSelected(item)
          ? selection.filter((other) => !selectionItemsEqual(other, item))
          : [...selection, item],
      });
    },
    clearSelection: () => set({ selection: [] }),
    setHover(item) {
      const { hover } = get();
      // The pointer moves within one item far more often than to the next.
      if (hover === item || (hover && item && selectionItemsEqual(hover, item))) return;
      set({ hover: item });
    },
    selectionFromCommit() {
      const { selection } = get();
      // Any later selection is another list, even with equal items, so the answer turns false once
      // the selection has been set again. An empty one does not count.
      return selection.length > 0 && selection === runtime.committedSelection;
    },
    // The Set drops repeated ids: hiding b and c while a and b are hidden gives a, b, c.
    hideBodies: (ids) => set({ hiddenBodyIds: [...new Set([...get().hiddenBodyIds, ...ids])] }),
    showBodies: (ids) => set({ hiddenBodyIds: get().hiddenBodyIds.filter((id) => !ids.includes(id)) }),
    showAllBodies() {
      // Bodies remembered as hidden while they are gone are forgotten too; clearing the visible
      // list alone would leave that memory behind.
      runtime.hiddenWhenGone = [];
      set({ hiddenBodyIds: [] });
    },
    setIsolatedBodyIds: (isolatedBodyIds) => set({ isolatedBodyIds }),
    setSketchVisible: (featureId, visible) =>
      set({ sketchVisibility: { ...get().sketchVisibility, [featureId]: visible } }),
  };
}
