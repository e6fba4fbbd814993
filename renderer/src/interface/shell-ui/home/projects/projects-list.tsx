/*
 * Shows the recent projects on Home, with the user's folders, a search and a choice of order. The
 * entries come from useRecentProjects and the folders from homeFolderStore; searchProjects
 * combines them with the folder, query and order held here into the view that is drawn. Nothing
 * derived is stored, so a change in a store or a field works through on the next render. Tiles get
 * the actions and the callbacks passed down, and report back through them.
 */
import FolderPlus from "lucide-react/icons/folder-plus";
import Search from "lucide-react/icons/search";
import { Fragment, useEffect, useRef, useState, type ReactNode } from "react";

import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { useEscapeWithin } from "#interface/kit/layers/escape-chain.ts";
import { useSelected } from "#store/use-selected.ts";

import { addFolder, releaseTakenOut } from "../folders/filing.ts";
import { FolderCrumbs } from "../folders/folder-crumbs.tsx";
import { FolderTile } from "../folders/folder-tile.tsx";
import { homeFolderStore } from "../folders/home-folder-store.ts";
import { findFolder, folderPath, folderProjectCount } from "../folders/home-folders.ts";

import { ProjectTile } from "./project-tile.tsx";
import { projectLocationText } from "./project-words.ts";
import { filedUnder, searchProjects, type ProjectSort, type ProjectsView } from "./search-projects.ts";
import { useRecentProjects } from "./use-recent-projects.ts";

/**
 * The literal types from "as const" let a chosen value go to setSort without a cast.
 */
const SORTS = [
  { value: "recent", label: "Last opened" },
  { value: "name", label: "Name" },
  { value: "folder", label: "Location" },
] as const;

/**
 * Gives the line shown above the tiles, or null. The order of the checks matters: a search without
 * results is named first, then a host without recent files, whose reason shows even beside
 * folders. While the list loads there is no message, so that "No recent projects" doesn't flash up
 * before the answer.
 */
function messageFor(
  view: ProjectsView,
  entries: readonly RecentFileEntry[] | null,
  current: string | null,
  query: string,
): string | null {
  const host = getHost();
  const isEmpty = view.folders.length === 0 && view.groups.length === 0;
  if (view.searching && isEmpty) return `No project matches “${query.trim()}”.`;
  if (!host.recentFiles) return host.unavailableReason("recentFiles");
  if (!entries || !isEmpty) return null;
  return current === null ? "No recent projects" : "Empty folder";
}

export function ProjectsList(): ReactNode {
  const [entries, actions] = useRecentProjects();
  // The effect does nothing itself; it hands releaseTakenOut to React as its cleanup. Projects of
  // a deleted folder thus stay kept while the list is shown and are released when it goes.
  useEffect(() => releaseTakenOut, []);
  const state = useSelected(homeFolderStore, (store) => store.state);
  const [shownFolder, setShownFolder] = useState<string | null>(null);
  const [query, setQuery] = useState("");
  const search = useRef<HTMLInputElement>(null);
  useEscapeWithin(search, () => setQuery(""));
  const [sort, setSort] = useState<ProjectSort>("recent");
  // The id of the folder whose name is being edited, or null. One value for all tiles means that
  // at most one is in that state.
  const [renaming, setRenaming] = useState<string | null>(null);

  // A shown folder that has since been deleted is no longer found, which leads back to the top
  // level, null.
  const current = findFolder(state, shownFolder)?.id ?? null;
  // Taken from all entries, not from the view: the search field would otherwise vanish as soon as
  // a query matched nothing.
  const paths = entries?.map(({ path }) => path) ?? [];
  const view = searchProjects(entries ?? [], state, current, query, sort);
  const message = messageFor(view, entries, current, query);
  // Makes a folder inside the shown one and opens its name for editing. The id is returned for
  // project tiles, which offer a new folder too; null means that none was made, and then the query
  // stays.
  const startNewFolder = (): string | null => {
    const id = addFolder(current);
    setRenaming(id);
    // A search hides the folders, and with them the field for the name.
    if (id !== null) setQuery("");
    return id;
  };
  // Groups have a heading only when sorted by location. An empty string is a real group there, of
  // projects whose path names no folder, and is headed "Other places"; null means no heading.
  return (
    <section data-home-projects="">
      <div className="kor-home-bar">
        <FolderCrumbs path={folderPath(state, current)} onShow={setShownFolder} />
        {paths.length > 0 && (
          <>
            <TextField
              ref={search}
              className="kor-home-search"
              icon={<Search size={14} />}
              placeholder="Search projects"
              aria-label="Search projects"
              value={query}
              onChange={({ target }) => setQuery(target.value)}
            />
            <Select
              wrapClassName="kor-home-sort"
              aria-label="Sort projects"
              options={SORTS}
              value={sort}
              onChange={({ target }) => setSort(target.value)}
            />
          </>
        )}
        {getHost().recentFiles && (
          <Button icon={<FolderPlus size={15} />} onClick={startNewFolder}>
            New folder
          </Button>
        )}
      </div>
      {message !== null && <p className="ov-hint">{message}</p>}
      {view.folders.length > 0 && (
        <ul className="kor-home-tiles" aria-label="Folders in this folder">
          {view.folders.map((folder) => (
            <FolderTile
              key={folder.id}
              folder={folder}
              projectCount={folderProjectCount(state, folder.id, paths)}
              isRenaming={renaming === folder.id}
              onRenaming={setRenaming}
              onShow={setShownFolder}
            />
          ))}
        </ul>
      )}
      {view.groups.map(({ folder, entries: projects }) => (
        <Fragment key={folder}>
          {folder !== null && <h3>{projectLocationText(folder) || "Other places"}</h3>}
          <ul className="kor-home-tiles">
            {projects.map((entry) => (
              <ProjectTile
                key={entry.path}
                entry={entry}
                filedUnder={view.searching ? filedUnder(state, entry) : []}
                actions={actions}
                onNewFolder={startNewFolder}
              />
            ))}
          </ul>
        </Fragment>
      ))}
    </section>
  );
}
