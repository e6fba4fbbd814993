import { compareNames } from "../name-order.ts";

export interface HomeFolder {
  readonly id: string;
  readonly name: string;
  /** Null at the top level. */
  readonly parent: string | null;
}

/** The user's own folders for recent projects. They exist on Home only, not on the disk. */
export interface HomeFolders {
  readonly version: 1;
  /** In the order of their creation. */
  readonly folders: readonly HomeFolder[];
  /** The folder's id by the project's path. */
  readonly placement: Readonly<Record<string, string>>;
}

export const MAX_HOME_FOLDERS = 200;
export const MAX_FOLDER_NAME_LENGTH = 80;
export const MAX_FOLDER_DEPTH = 8;

export const emptyHomeFolders = (): HomeFolders => ({ version: 1, folders: [], placement: {} });

export const cleanFolderName = (text: string): string =>
  text.replaceAll(/\s+/gu, " ").trim().slice(0, MAX_FOLDER_NAME_LENGTH);

export const findFolder = ({ folders }: HomeFolders, id: string | null | undefined): HomeFolder | undefined =>
  folders.find((folder) => folder.id === id);

export const childFolders = ({ folders }: HomeFolders, parent: string | null): readonly HomeFolder[] =>
  folders.filter((folder) => folder.parent === parent).toSorted((a, b) => compareNames(a.name, b.name));

/** From the top level down to the folder. */
export function folderPath(state: HomeFolders, id: string | null): readonly HomeFolder[] {
  const path: HomeFolder[] = [];
  for (let at = findFolder(state, id); at && !path.includes(at); at = findFolder(state, at.parent)) path.unshift(at);
  return path;
}

export const folderDepth = (state: HomeFolders, id: string | null): number => folderPath(state, id).length;

/** The folders below one, depth first; its children have the depth 0. */
export const folderTree = (
  state: HomeFolders,
  parent: string | null = null,
  depth = 0,
): readonly { readonly folder: HomeFolder; readonly depth: number }[] =>
  childFolders(state, parent).flatMap((folder) => [{ folder, depth }].concat(folderTree(state, folder.id, depth + 1)));

export const folderSubtree = (state: HomeFolders, id: string): ReadonlySet<string | null> =>
  new Set([id, ...folderTree(state, id).map(({ folder }) => folder.id)]);

export const folderOfProject = (state: HomeFolders, path: string): string | null =>
  findFolder(state, state.placement[path])?.id ?? null;

/** Of those filed in the folder or below it. */
export function folderProjectCount(state: HomeFolders, id: string, paths: readonly string[]): number {
  const inside = folderSubtree(state, id);
  return paths.filter((path) => inside.has(state.placement[path] ?? null)).length;
}

export const folderCountLabel = (count: number): string =>
  count === 0 ? "Empty" : count === 1 ? "1 project" : `${count} projects`;
