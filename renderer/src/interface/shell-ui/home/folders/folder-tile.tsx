/*
 * Draws one folder as a tile that opens it, takes dropped projects and offers a menu. Which folder
 * is being renamed is decided by the parent component: the tile calls onRenaming with its id to
 * begin and with null to end. Renames, moves and deletions go straight to the folder store. The
 * tile doesn't subscribe to that store, so what it shows depends on the props it is given.
 */
import Folder from "lucide-react/icons/folder";
import type { ReactNode } from "react";

import { RenameField } from "#interface/kit/fields/rename-field.tsx";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { OptionsMenu } from "#interface/kit/menus/options-menu.tsx";

import { isFirstClick } from "../first-click.ts";

import { moveHomeFolder, renameHomeFolder } from "./edit-folders.ts";
import { deleteFolder } from "./filing.ts";
import { homeFolderStore } from "./home-folder-store.ts";
import { folderCountLabel, MAX_FOLDER_NAME_LENGTH, type HomeFolder } from "./home-folders.ts";
import { useProjectDrop } from "./project-drag.ts";

interface FolderTileProps {
  readonly folder: HomeFolder;
  readonly projectCount: number;
  /**
   * While true, a name field replaces the button, and with it the drop target; the menu stays.
   */
  readonly isRenaming: boolean;
  readonly onRenaming: (id: string | null) => void;
  readonly onShow: (id: string) => void;
}

export function FolderTile({ folder, projectCount, isRenaming, onRenaming, onShow }: FolderTileProps): ReactNode {
  const { id, name, parent } = folder;
  // Reading without a subscription is enough, because `update` hands each change the state current
  // at that time.
  const { update } = homeFolderStore.getState();
  const drop = useProjectDrop(id);
  return (
    <li className="kor-home-tile kor-home-folder" data-renaming={isRenaming ? "" : undefined}>
      {isRenaming ? (
        <RenameField
          name={name}
          ariaLabel="Folder name"
          maxLength={MAX_FOLDER_NAME_LENGTH}
          onRename={(text) => update((state) => renameHomeFolder(state, id, text))}
          onClose={() => onRenaming(null)}
        />
      ) : (
        <button
          type="button"
          className="kor-home-open"
          title={name}
          onClick={(event) => {
            // A double click on a parent folder may end on a child tile that has just appeared
            // under the pointer; that second click has a detail of 2 and is ignored. Pressing
            // Enter gives a detail of 0 and still opens the folder.
            if (isFirstClick(event)) onShow(id);
          }}
          {...drop}
        >
          <Folder size={18} />
          <span className="kor-home-words">
            <strong>{name}</strong>
            <span>{folderCountLabel(projectCount)}</span>
          </span>
        </button>
      )}
      <div className="kor-home-actions">
        <OptionsMenu label={`More for folder ${name}`} menuLabel={`Folder ${name} actions`}>
          <MenuItem onSelect={() => onShow(id)}>Open</MenuItem>
          <MenuItem onSelect={() => onRenaming(id)}>Rename</MenuItem>
          {parent !== null && (
            <MenuItem onSelect={() => update((state) => moveHomeFolder(state, id, null))}>
              Move to the top level
            </MenuItem>
          )}
          <MenuSeparator />
          <MenuItem danger onSelect={() => deleteFolder(id)}>
            Delete folder (keeps its projects)
          </MenuItem>
        </OptionsMenu>
      </div>
    </li>
  );
}
