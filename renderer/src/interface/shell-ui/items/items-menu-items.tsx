/*
 * Renders the options menu of the items panel: two visibility commands from the command registry,
 * the creation of a folder, and a submenu that files the selection. The commands run on the
 * document state as it is at the click, and filing takes the same path through fileItems as a
 * drop.
 */
import type { ReactNode } from "react";

import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { findCommand } from "#store/commands/command-registry.ts";
import { documentStore } from "#store/document/document-store.ts";

import { fileItems } from "./items-drag.ts";
import type { ItemsEntry } from "./items-entries.ts";
import type { ShownRow } from "./shown-rows.ts";
import { useItemVisibility } from "./use-item-visibility.ts";

interface ItemsMenuItemsProps {
  readonly entries: readonly ItemsEntry[];
  readonly rows: readonly ShownRow[];
  /**
   * A function, so that the selection is read when needed: while rendering, to decide whether the
   * submenu appears, and again at the click that moves the items.
   */
  readonly selectedKeys: () => readonly ItemKey[];
  readonly onNewFolder: () => void;
}

export function ItemsMenuItems({ entries, rows, selectedKeys, onNewFolder }: ItemsMenuItemsProps): ReactNode {
  const { isVisible } = useItemVisibility();
  // Only bodies and meshes count here, so a hidden sketch alone leaves "Show hidden items"
  // disabled.
  const isAnyHidden = entries.some((entry) => (entry.kind === "body" || entry.kind === "mesh") && !isVisible(entry));
  // Taken from the shown rows, so a folder inside a collapsed one is not offered as a target.
  const folders = rows.flatMap((row) => ("folder" in row ? [row.folder] : []));
  return (
    <>
      <MenuItem disabled={!isAnyHidden} onSelect={() => findCommand("edit.showAll")?.run(documentStore.getState())}>
        Show hidden items
      </MenuItem>
      <MenuItem
        disabled={!entries.some(({ kind }) => kind === "body")}
        onSelect={() => findCommand("edit.invertVisibility")?.run(documentStore.getState())}
      >
        Invert visibility
      </MenuItem>
      <MenuSeparator />
      <MenuItem onSelect={onNewFolder}>New folder</MenuItem>
      {/* What a drag does, for keys and fingers. */}
      {folders.length > 0 && selectedKeys().length > 0 && (
        <Submenu label="Move selection to">
          {[{ id: null, name: "Top level" }, ...folders].map(({ id, name }) => (
            <MenuItem key={id ?? ""} onSelect={() => fileItems(selectedKeys(), id)}>
              {name}
            </MenuItem>
          ))}
        </Submenu>
      )}
    </>
  );
}
