/*
 * Draws the row of a folder in the tree of items: its name, badge, number of contents, menu and
 * visibility button. What the row shows comes in through props, except for the badge, which is
 * worked out from the model's state. Folding, renaming, adding and deleting go to itemsStore,
 * while selecting and hiding act on all the contents through the shared item actions. Which row is
 * being renamed is decided by the parent, through onRenaming with the row's key, or null to end
 * it.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import ChevronRight from "lucide-react/icons/chevron-right";
import Eye from "lucide-react/icons/eye";
import EyeOff from "lucide-react/icons/eye-off";
import Folder from "lucide-react/icons/folder";
import FolderOpen from "lucide-react/icons/folder-open";
import { memo, type KeyboardEvent, type ReactNode } from "react";

import { folderItemKey } from "#foundation/model/items/item-keys.ts";
import type { ItemsFolder } from "#foundation/model/items/items-meta.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { OptionsMenu } from "#interface/kit/menus/options-menu.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { folderBadgeFor } from "#interface/ui-modules/folder-badges.ts";
import { itemsStore } from "#store/items-store.ts";

import { consumeKey } from "../dock/row-keys.ts";
import { RowName } from "../dock/row-name.tsx";
import { useModelState } from "../dock/use-model-state.ts";

import { selectEntries, setItemsVisible } from "./item-actions.ts";
import { dragItems } from "./items-drag.ts";
import type { ItemsEntry } from "./items-entries.ts";
import { isOnRow, TreeRow, type RowState } from "./tree-row.tsx";

interface FolderRowProps extends RowState {
  readonly folder: ItemsFolder;
  /** Also those of the folders in it. */
  readonly contents: readonly ItemsEntry[];
  /**
   * Marks the row as the place where dragged items would land, by way of data-drop.
   */
  readonly isDropTarget: boolean;
}

export const FolderRow = memo(function FolderRow(props: FolderRowProps): ReactNode {
  const { folder, contents, visible, renaming, onRenaming } = props;
  const { id, name, collapsed } = folder;
  const key = folderItemKey(id);
  // Read without subscribing, because only its actions are used here; a change to the folder
  // arrives as a new prop.
  const items = itemsStore.getState();
  const badge = folderBadgeFor(id, useModelState());
  // The icon of a badge takes the place of the folder's, open or closed; the chevron still shows
  // the state.
  const Glyph = badge?.icon ?? (collapsed ? Folder : FolderOpen);
  // Only the current row and its buttons can be reached with Tab, so that the tree is a single
  // stop and not one for every row.
  const tabIndex = props.current ? 0 : -1;
  const hide = visible ? "Hide" : "Show";

  const onKeyDown = (event: KeyboardEvent): void => {
    // Keys from the name field or the buttons bubble up to the row. Without this check a space
    // typed in a name would fold the folder.
    if (event.target !== event.currentTarget) return;
    if (event.key === "F2") onRenaming(key);
    else if (event.key === "Enter" || event.key === " ") items.toggleCollapsed(id);
    else if (event.key === "ArrowLeft" || event.key === "ArrowRight")
      items.toggleCollapsed(id, event.key === "ArrowLeft");
    else return;
    // Reached only for a key that did something here; the others returned above and go on to outer
    // handlers.
    consumeKey(event);
  };
  // The folder is opened afterwards, with false and not as a toggle, since a new folder inside a
  // closed one would not be seen.
  const addFolderInside = (): void => {
    items.createFolder({ parentId: id });
    items.toggleCollapsed(id, false);
  };

  // A double click is also two clicks, which fold and unfold the folder, so it is as before when
  // renaming starts. The accessible name ends with the number of contents: a folder "Lids" with
  // three items and no badge is read as "Lids 3". An empty folder has nothing to show or hide,
  // which disables that button.
  return (
    <TreeRow
      rowKey={key}
      state={props}
      aria-label={`${name} ${badge ? `${badge.label} ` : ""}${contents.length}`}
      aria-expanded={!collapsed}
      data-folder-id={id}
      data-drop={props.isDropTarget ? "into" : undefined}
      onClick={(event) => isOnRow(event) && items.toggleCollapsed(id)}
      onDoubleClick={(event) => isOnRow(event) && onRenaming(key)}
      onKeyDown={onKeyDown}
      onDragStart={(event) => dragItems(event, [key])}
    >
      {collapsed ? <ChevronRight size={14} /> : <ChevronDown size={14} />}
      <Glyph size={15} />
      <RowName
        name={name}
        renaming={renaming}
        onRename={(given) => items.renameFolder(id, given)}
        onClose={() => onRenaming(null)}
      />{" "}
      {badge && (
        <Tooltip content={badge.detail || badge.label} contents>
          <span className={rightStackClasses.rowDetail}>{badge.label}</span>
        </Tooltip>
      )}{" "}
      <span className={rightStackClasses.rowDetail}>{contents.length}</span>
      <span className="kor-item-buttons">
        <OptionsMenu label="Folder options" className={rightStackClasses.rowAction} tabIndex={tabIndex}>
          <MenuItem onSelect={() => selectEntries(contents)}>Select contents</MenuItem>
          <MenuItem onSelect={() => onRenaming(key)}>Rename</MenuItem>
          <MenuItem onSelect={addFolderInside}>New folder inside</MenuItem>
          <MenuSeparator />
          <MenuItem onSelect={() => items.deleteFolder(id)}>Delete folder (keep items)</MenuItem>
        </OptionsMenu>
        <IconButton
          className={visible ? rightStackClasses.rowAction : undefined}
          icon={visible ? Eye : EyeOff}
          label={`${hide} ${name}`}
          tip={`${hide} contents`}
          disabled={contents.length === 0}
          tabIndex={tabIndex}
          data-lock-free=""
          onClick={() => setItemsVisible(contents, !visible)}
        />
      </span>
    </TreeRow>
  );
});
