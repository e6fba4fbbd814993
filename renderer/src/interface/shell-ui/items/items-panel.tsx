/*
 * Renders the dock panel that lists the model's items by folder, with a type filter, an options
 * menu and a button for new folders. Document state becomes flat entries, which pass the filter,
 * are arranged into a tree and are flattened again into the rows that ItemsTree draws. The filter,
 * the row being renamed and the row being revealed are local state, while selection, names and
 * folders live in the stores. Requests to rename or reveal an item come in through useItemRequests
 * and may reset the filter, so that the row is there to show.
 */
import FolderPlus from "lucide-react/icons/folder-plus";
import { useCallback, useMemo, useState, type ReactNode } from "react";

import { folderItemKey, type ItemKey } from "#foundation/model/items/item-keys.ts";
import { buildItemsTree } from "#foundation/model/items/items-tree.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { SegmentedControl } from "#interface/kit/choices/segmented-control.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { OptionsMenu } from "#interface/kit/menus/options-menu.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { useTimer } from "#interface/kit/use-timer.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { ALL_ITEMS, offeredFilters, passesFilter, pruneEmptyFolders } from "./item-filters.ts";
import { itemsEntries, selectedRowKeys } from "./items-entries.ts";
import { ItemsMenuItems } from "./items-menu-items.tsx";
import { ItemsTree } from "./items-tree.tsx";
import { shownRows } from "./shown-rows.ts";
import { useItemRequests } from "./use-item-requests.ts";

import "./items-panel.css";

const FLASH_MS = 1600;

/** Everything that the model holds, in the user's folders. */
export function ItemsPanel(): ReactNode {
  const features = useSelected(documentStore, (state) => state.features);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const referenceMeshes = useSelected(documentStore, (state) => state.referenceMeshes);
  const meta = useSelected(itemsStore, (state) => state);
  const [filter, setFilter] = useState(ALL_ITEMS);
  const [renamingKey, setRenamingKey] = useState<ItemKey | null>(null);
  // An object instead of a bare key, so that revealing the same item twice gives a new reference
  // and the effect in ItemsTree scrolls again.
  const [revealed, setRevealed] = useState<{ readonly key: ItemKey } | null>(null);
  const flash = useTimer();
  // Another project may have an item of that key, also later.
  useCloseWithProject(useCallback(() => setRenamingKey(null), []));

  // Taken out of meta so that the entries are rebuilt when the names change, not at every change
  // to the folders.
  const { names } = meta;
  const entries = useMemo(
    () => itemsEntries({ features, evaluation, referenceMeshes }, { names }),
    [features, evaluation, referenceMeshes, names],
  );
  const rows = useMemo(() => {
    const wanted = entries.filter((entry) => passesFilter(filter, entry));
    const tree = buildItemsTree(wanted, meta, new Set(features.map(({ id }) => id)));
    // Empty folders show only under ALL_ITEMS. The test is by identity, so the full view must be
    // set with that very object, not with a copy.
    return shownRows(filter === ALL_ITEMS ? tree : pruneEmptyFolders(tree));
  }, [entries, meta, features, filter]);

  const rename = (key: ItemKey): void => {
    // A row that is not listed has no place for its name field, so the filter is lifted. This also
    // happens for a folder just made by addFolder, since these rows are from the render before it.
    if (!rows.some((row) => row.key === key)) setFilter(ALL_ITEMS);
    setRenamingKey(key);
  };
  useItemRequests("renameRequest", rename);
  useItemRequests("revealRequest", (key) => {
    setFilter(ALL_ITEMS);
    setRevealed({ key });
    flash.start(() => setRevealed(null), FLASH_MS);
  });

  // Reads the store when called, so handlers get the selection of that moment. Going through
  // entries gives their order, keeps selected items that the filter hides, and leaves out keys
  // without an entry, such as that of a selected step that is no image.
  const selectedKeys = (): readonly ItemKey[] => {
    const selected = selectedRowKeys(documentStore.getState().selection);
    return entries.map(({ key }) => key).filter((key) => selected.has(key));
  };
  const addFolder = (): void => {
    // In a folded panel the name field of the new folder would be out of sight.
    setPanelCollapsed("items", false);
    rename(folderItemKey(meta.createFolder({ keys: selectedKeys() })));
  };

  const filters = offeredFilters(entries, filter);
  const actions = (
    <>
      <IconButton
        icon={FolderPlus}
        label="New folder"
        tip="New folder (holds the selected items)"
        onClick={addFolder}
      />
      <OptionsMenu label="Items panel options">
        <ItemsMenuItems entries={entries} rows={rows} selectedKeys={selectedKeys} onNewFolder={addFolder} />
      </OptionsMenu>
    </>
  );
  return (
    <DockPanel panelId="items" title="Items" aria-label="Items panel" className="kor-items" actions={actions}>
      <div className={rightStackClasses.bar} data-lock-free="">
        <SegmentedControl
          fill
          aria-label="Show item types"
          value={filter.id}
          options={filters.map(({ id, label }) => ({ value: id, label }))}
          onChange={(value) => setFilter(filters.find(({ id }) => id === value) ?? ALL_ITEMS)}
        />
      </div>
      {rows.length > 0 ? (
        <ItemsTree
          entries={entries}
          rows={rows}
          revealed={revealed}
          renamingKey={renamingKey}
          onRenaming={setRenamingKey}
        />
      ) : (
        <div className={rightStackClasses.body}>
          <p className={rightStackClasses.empty}>
            {entries.length === 0 ? "No items yet" : `No ${filter.id} in this project`}
          </p>
        </div>
      )}
    </DockPanel>
  );
}
