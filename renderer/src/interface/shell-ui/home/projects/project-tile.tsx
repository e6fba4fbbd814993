/*
 * Draws one recent project as a tile with its picture, title, place and menu. Opening, locating,
 * duplicating and removing go to the actions passed in, while moving to a folder goes through
 * fileProject, and dragging hands the path to whichever folder it is dropped on. A missing project
 * can't be opened, duplicated or dragged, but it can still be located, filed and removed from the
 * list.
 */
import { useState, type ReactNode } from "react";

import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { OptionsMenu } from "#interface/kit/menus/options-menu.tsx";
import { Submenu } from "#interface/kit/menus/submenu.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";
import { useSelected } from "#store/use-selected.ts";

import { isFirstClick } from "../first-click.ts";
import { fileProject } from "../folders/filing.ts";
import { homeFolderStore } from "../folders/home-folder-store.ts";
import { folderOfProject, folderTree } from "../folders/home-folders.ts";
import { startProjectDrag } from "../folders/project-drag.ts";
import { Picture } from "../picture.tsx";

import { projectFolderOf, projectLocationText, projectTitle, relativeDayLabel } from "./project-words.ts";
import type { ProjectActions } from "./use-recent-projects.ts";

interface ProjectTileProps {
  readonly entry: RecentFileEntry;
  /** The names of the user's folders, to be shown before its place on the disk. */
  readonly filedUnder: readonly string[];
  readonly actions: ProjectActions;
  /** Answers the new folder's id, or null. */
  readonly onNewFolder: () => string | null;
}

export function ProjectTile({ entry, filedUnder, actions, onNewFolder }: ProjectTileProps): ReactNode {
  // The day shown is that of modifiedAt, or of openedAt where there is no modifiedAt.
  const { path, missing, modifiedAt, openedAt } = entry;
  // The initializer runs once, when the tile is mounted, so every later render counts the relative
  // day from that same moment.
  const [now] = useState(() => new Date());
  const [isOpening, setIsOpening] = useState(false);
  // Both the tile's button and the menu's Open come through here, so the spinner shows for either
  // of them.
  const open = async (): Promise<void> => {
    setIsOpening(true);
    await actions.open(entry);
    setIsOpening(false);
  };
  const title = projectTitle(entry);
  // ["Parts", "Old"] becomes "Parts › Old". Without folders this is an empty string, which the
  // tooltip's filter and the line under the date both leave out.
  const folders = filedUnder.join(" › ");
  const place = projectLocationText(projectFolderOf(entry));
  return (
    <li className="kor-home-tile">
      <button
        type="button"
        className="kor-home-open"
        aria-label={missing ? `${title}, missing` : title}
        title={[title, folders, place].filter(Boolean).join("\n")}
        disabled={missing}
        draggable={!missing}
        onDragStart={(event) => startProjectDrag(event, path)}
        onClick={(event) => {
          // A double click sends two click events; the second has a detail of 2, so the project is
          // opened once.
          if (isFirstClick(event)) void open();
        }}
      >
        <Picture address={entry.thumbnail} />
        <span className="kor-home-words">
          <strong>{title}</strong>
        </span>
      </button>
      <div className="kor-home-words">
        <span data-missing={missing || undefined}>
          {missing ? "Missing — moved or deleted" : relativeDayLabel(modifiedAt ?? openedAt, now)}
        </span>
        {folders !== "" && <span>{folders}</span>}
        <span className="kor-home-place">
          <bdi>{place}</bdi>
        </span>
      </div>
      <div className="kor-home-actions">
        {/* A network share may take its time. */}
        {isOpening && <DelayedSpinner size="small" label={`Opening ${title}`} />}
        {missing && (
          <Button size="small" onClick={() => void actions.locate(entry)}>
            Locate…
          </Button>
        )}
        <OptionsMenu label={`More for ${title}`} menuLabel={`${title} actions`}>
          <MenuItem disabled={missing} onSelect={() => void open()}>
            Open
          </MenuItem>
          <MenuItem disabled={missing} onSelect={() => void actions.duplicate(entry)}>
            Duplicate
          </MenuItem>
          <Submenu label="Move to" ariaLabel="Move to folder">
            <FolderChoices path={path} onNewFolder={onNewFolder} />
          </Submenu>
          <MenuSeparator />
          <MenuItem onSelect={() => void actions.remove(entry)}>Remove from list</MenuItem>
        </OptionsMenu>
      </div>
    </li>
  );
}

/**
 * Offers the top level, every folder and a new folder as places for the project. The place it is
 * in now is disabled.
 */
function FolderChoices({
  path,
  onNewFolder,
}: { readonly path: string } & Pick<ProjectTileProps, "onNewFolder">): ReactNode {
  // Subscribing here keeps the choices current when folders are added, renamed or moved while the
  // list is shown.
  const state = useSelected(homeFolderStore, (store) => store.state);
  // Null both when the project has no placement and when its placement names no existing folder,
  // so the two cases look alike to the user.
  const filedIn = folderOfProject(state, path);
  const fileInNewFolder = (): void => {
    // The new folder must already be in the store when its id comes back, because placeProject
    // treats an unknown id as no folder. Null means that none was made, and the project stays
    // where it is.
    const id = onNewFolder();
    if (id !== null) fileProject(path, id);
  };
  // Folders come depth first, so each is followed by its own subfolders. The indent grows by 14
  // pixels a level from a base of 12: a folder at depth 2 starts at 12 + 14 * 2 = 40.
  return (
    <>
      <MenuItem disabled={filedIn === null} onSelect={() => fileProject(path, null)}>
        Projects (no folder)
      </MenuItem>
      {folderTree(state).map(({ folder: { id, name }, depth }) => (
        <MenuItem
          key={id}
          style={{ paddingLeft: 12 + 14 * depth }}
          disabled={filedIn === id}
          onSelect={() => fileProject(path, id)}
        >
          {name}
        </MenuItem>
      ))}
      <MenuSeparator />
      <MenuItem onSelect={fileInNewFolder}>New folder…</MenuItem>
    </>
  );
}
