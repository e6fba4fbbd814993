import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";

import {
  childFolders,
  folderOfProject,
  folderPath,
  type HomeFolder,
  type HomeFolders,
} from "../folders/home-folders.ts";
import { compareNames } from "../name-order.ts";

import { projectFolderOf, projectTime, projectTitle } from "./project-words.ts";

export type ProjectSort = "recent" | "name" | "folder";

interface ProjectGroup {
  /** On the disk; null unless the projects are sorted by that. */
  readonly folder: string | null;
  readonly entries: readonly RecentFileEntry[];
}

export interface ProjectsView {
  readonly searching: boolean;
  readonly folders: readonly HomeFolder[];
  readonly groups: readonly ProjectGroup[];
}

function sortProjects(entries: readonly RecentFileEntry[], sort: ProjectSort): readonly ProjectGroup[] {
  if (entries.length === 0) return [];
  if (sort === "recent")
    return [{ folder: null, entries: entries.toSorted((a, b) => projectTime(b) - projectTime(a)) }];
  const byName = entries.toSorted((a, b) => compareNames(projectTitle(a), projectTitle(b)));
  if (sort === "name") return [{ folder: null, entries: byName }];
  return [...new Set(entries.map(projectFolderOf))]
    .toSorted(compareNames)
    .map((folder) => ({ folder, entries: byName.filter((entry) => projectFolderOf(entry) === folder) }));
}

/** The names of the user's folders in which a project is filed, from the top down. */
export const filedUnder = (state: HomeFolders, { path }: RecentFileEntry): readonly string[] =>
  folderPath(state, folderOfProject(state, path)).map(({ name }) => name);

/** Some systems write an accented letter as two characters. */
const searchable = (text: string): string => text.normalize().toLowerCase();

/** Without words in the query what the current folder holds; else the projects with all words, wherever they are filed. */
export function searchProjects(
  entries: readonly RecentFileEntry[],
  state: HomeFolders,
  current: string | null,
  query: string,
  sort: ProjectSort,
): ProjectsView {
  const words = searchable(query).match(/\S+/gu);
  const isShown = (entry: RecentFileEntry): boolean => {
    if (!words) return folderOfProject(state, entry.path) === current;
    const text = searchable([projectTitle(entry), projectFolderOf(entry), ...filedUnder(state, entry)].join(" "));
    return words.every((word) => text.includes(word));
  };
  return {
    searching: words !== null,
    folders: words ? [] : childFolders(state, current),
    groups: sortProjects(entries.filter(isShown), sort),
  };
}
