/*
 * Defines the commands that act on the selection or change how selecting works. Most of them first
 * turn the selection into bodies or into keys of the Items panel, and use the same helper to
 * decide on availability and to run. Commands that work in the Items panel also make it visible.
 * Requests to reveal or rename go to the UI store, folders to the items store, and visibility to
 * the document.
 */
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";

import { bodiesOfSelection, itemKeyOfSelection } from "../selected-items.ts";
import { uiStore } from "../ui-store.ts";
import { COLOUR_DIALOG_PANEL, viewDialogStore } from "../view-dialogs.ts";

import { availableIf } from "./available-if.ts";

/** Null unless a body is all that is selected. */
export function onlySelectedBody({ selection }: DocumentState): string | null {
  // A body together with one of its own faces gives null too, as anything beside the body counts.
  const [item, ...others] = selection;
  return item?.kind === "body" && others.length === 0 ? item.bodyId : null;
}

/**
 * Looks only at the first selected thing. An empty selection gives undefined, which the callers
 * treat like a thing without a key.
 */
const firstItemKey = ({ selection: [first], features }: DocumentState) => first && itemKeyOfSelection(first, features);

const showItems = (state: DocumentState): void => state.setPanelVisible("items", true);

/** Commands for what is selected, and for selecting. */
export const SELECTION_COMMANDS: readonly Command[] = [
  {
    id: "select.through",
    label: "Select Through",
    group: "edit",
    shortcut: "Ctrl+Shift+S",
    effect: "view",
    adaptive: false,
    keywords: ["occluded", "hidden", "behind", "inside", "x-ray", "pick"],
    checked: () => uiStore.getState().selectThrough,
    availability: () => ({ enabled: true, recommended: uiStore.getState().selectThrough }),
    // Both the mark and the new value come from the UI store, so the document state handed in is
    // not used.
    run() {
      const ui = uiStore.getState();
      ui.setSelectThrough(!ui.selectThrough);
    },
  },
  {
    id: "edit.deselect",
    label: "Deselect all",
    group: "edit",
    shortcut: "Ctrl+Shift+A",
    effect: "view",
    adaptive: false,
    keywords: ["clear selection", "unselect", "none"],
    availability: ({ selection }) => availableIf(selection.length > 0, "Nothing selected."),
    run: (state) => state.clearSelection(),
  },
  {
    id: "edit.revealInItems",
    label: "Reveal in Items",
    group: "edit",
    separatorBefore: true,
    effect: "view",
    adaptive: false,
    keywords: ["find", "locate", "items panel", "tree"],
    // Tests the key and not the length of the selection: a world axis is selected but has no place
    // in the panel.
    availability: (state) => availableIf(Boolean(firstItemKey(state)), "Select a body, face, edge or sketch."),
    run(state) {
      const key = firstItemKey(state);
      if (!key) return;
      // The panel is made visible first, so that the item to reveal has somewhere to appear.
      showItems(state);
      uiStore.getState().revealInItems(key);
    },
  },
  {
    id: "edit.renameBody",
    label: "Rename",
    group: "edit",
    effect: "document",
    adaptive: false,
    keywords: ["name", "label", "body name"],
    availability: (state) => availableIf(onlySelectedBody(state) !== null, "Select one body to rename."),
    run(state) {
      // Asked again at the time of the run; without a single body neither the panel nor the rename
      // starts.
      const bodyId = onlySelectedBody(state);
      if (bodyId === null) return;
      showItems(state);
      uiStore.getState().renameInItems(bodyItemKey(bodyId));
    },
  },
  {
    id: "edit.bodyColour",
    label: "Colour…",
    panel: COLOUR_DIALOG_PANEL,
    group: "edit",
    effect: "document",
    adaptive: false,
    keywords: ["color", "appearance", "material", "paint", "filament"],
    // A kernel that is unavailable gives its own reason first; the selection is judged only when
    // there is none.
    availability: (state) =>
      kernelUnavailable(state) ??
      availableIf(bodiesOfSelection(state).length > 0, "Select a body (or its faces/edges)."),
    // The dialog receives the bodies as they are now, so a later change of selection does not
    // alter this list.
    run: (state) => viewDialogStore.getState().setColourDialog(bodiesOfSelection(state)),
  },
  {
    id: "edit.invertVisibility",
    label: "Invert visibility",
    group: "edit",
    effect: "view",
    adaptive: false,
    keywords: ["hide", "show", "swap", "visibility"],
    availability: ({ evaluation }) => availableIf(evaluation.bodies.length > 0, "No bodies in the document."),
    run(state) {
      // The old set is kept before everything is shown. With bodies a and b and b hidden, the set
      // holds b, both are shown, and then a alone is hidden.
      const hidden = new Set(state.hiddenBodyIds);
      state.showAllBodies();
      state.hideBodies(state.evaluation.bodies.map(({ id }) => id).filter((id) => !hidden.has(id)));
    },
  },
  {
    id: "edit.newFolder",
    label: "New folder",
    group: "edit",
    effect: "document",
    adaptive: false,
    keywords: ["group", "organize", "items"],
    availability: () => ENABLED,
    run(state) {
      // Things without a key fall out, as flatMap drops the empty array.
      const keys = state.selection.flatMap((item) => itemKeyOfSelection(item, state.features) ?? []);
      // Two faces of one body lead to the same key, so the set keeps it once. With nothing
      // selected the list of keys is empty.
      itemsStore.getState().createFolder({ keys: [...new Set(keys)] });
      showItems(state);
    },
  },
];
