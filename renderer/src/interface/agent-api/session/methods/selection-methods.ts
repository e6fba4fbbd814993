/*
 * Reads and sets the selection that a client works with. A session under an assistant's lease
 * keeps its own in the runtime; other sessions share the user's selection in the store.
 */
import { selectionItemsEqual, type SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { readSelectionItems } from "../selection-items.ts";
import type { SessionRuntime } from "../session-runtime.ts";

import type { SessionMethods } from "./session-method.ts";

/** The assistant has a selection of its own. */
export const workingSelection = ({ host, store, ownSelection }: SessionRuntime): readonly SelectionItem[] =>
  host.lease?.kind === "assistant" ? ownSelection : store.getState().selection;

/** The user's selection has everything only once. */
const distinct = (items: readonly SelectionItem[]): readonly SelectionItem[] =>
  items.filter((item, index) => items.findIndex((other) => selectionItemsEqual(other, item)) === index);

export const SELECTION_METHODS: SessionMethods = {
  "selection.get": ({ session }) => workingSelection(session),
  "selection.set"({ session }, { items }) {
    // Items that lack the names their kind needs are dropped here. For the user's selection
    // repeats go too: face A, edge B, face A becomes A, B.
    const selection = readSelectionItems(items);
    if (session.host.lease?.kind === "assistant") session.ownSelection = selection;
    else session.store.getState().setSelection(distinct(selection));
    // Read back rather than echoed, so the client sees what was kept.
    return { selection: workingSelection(session) };
  },
};
