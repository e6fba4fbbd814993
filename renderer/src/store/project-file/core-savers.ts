/*
 * Defines the savers for the document's view state and for the items' metadata, and lists them for
 * registration. Each save reads its store at that moment; only the items are put back and watched
 * here.
 */
import { ITEMS_FIELD } from "#foundation/model/items/items-field.ts";
import { EMPTY_ITEMS_META, itemsMetaOf, pruneItemsMeta } from "#foundation/model/items/items-meta.ts";
import { documentStore } from "#store/document/document-store.ts";
import { savedViewState } from "#store/document/saved-view-state.ts";
import { itemsStore } from "#store/items-store.ts";

import { fieldSaver } from "./field-saver.ts";
import type { ProjectFileSaver } from "./saver-registry.ts";

const viewStateSaver: ProjectFileSaver = {
  id: "commands.viewState",
  order: 100,
  save: () => ({ viewState: savedViewState(documentStore.getState()) }),
  // The document takes it over when it is opened.
  load: () => {},
};

const itemsSaver = fieldSaver({
  id: "commands.items",
  order: 150,
  field: ITEMS_FIELD,
  save() {
    // Metadata is pruned against the steps the document has now, so entries tied to a removed step
    // stay out of the file.
    const featureIds = new Set(documentStore.getState().features.map(({ id }) => id));
    return pruneItemsMeta(itemsMetaOf(itemsStore.getState()), featureIds);
  },
  // A new project or a file without the field gives undefined, which empties the store instead of
  // keeping the former project's metadata.
  load: (meta = EMPTY_ITEMS_META) => itemsStore.getState().setItemsMeta(meta),
  subscribe: (onChange) =>
    itemsStore.subscribe((items, before) => onChange(items.broughtBySteps !== before.broughtBySteps)),
});

export const CORE_SAVERS: readonly ProjectFileSaver[] = [viewStateSaver, itemsSaver];
