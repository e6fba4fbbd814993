/** Each edit answers the very same record when it changes nothing. */
import {
  cleanFolderName,
  findFolder,
  folderDepth,
  folderTree,
  MAX_FOLDER_DEPTH,
  MAX_FOLDER_NAME_LENGTH,
  MAX_HOME_FOLDERS,
  type HomeFolder,
  type HomeFolders,
} from "./home-folders.ts";

const NEW_FOLDER = "New folder";

/**
 * Names are compared without regard to case, and numbers from 2 up are tried until one is free:
 * with "Old" and "old 2" taken, "OLD" becomes "OLD 3". `except` leaves out the folder that is
 * being renamed or moved, which would otherwise clash with itself.
 */
export function uniqueFolderName(
  state: HomeFolders,
  parent: string | null,
  name = NEW_FOLDER,
  except?: string,
): string {
  const siblings = state.folders.filter((folder) => folder.parent === parent && folder.id !== except);
  const taken = new Set(siblings.map((folder) => folder.name.toLowerCase()));
  let free = name;
  for (let number = 2; taken.has(free.toLowerCase()); number += 1) {
    // Room is made for the number, which the next start would otherwise cut off again.
    free = `${name.slice(0, MAX_FOLDER_NAME_LENGTH - ` ${number}`.length).trimEnd()} ${number}`;
  }
  return free;
}

/** Null when no more folders fit there. */
export function createHomeFolder(
  state: HomeFolders,
  parent: string | null,
  id: string,
  name = NEW_FOLDER,
): HomeFolders | null {
  // The top level has depth 0, so a parent at depth 7 still takes a folder and one at depth 8
  // doesn't.
  if (state.folders.length >= MAX_HOME_FOLDERS || folderDepth(state, parent) >= MAX_FOLDER_DEPTH) return null;
  // An unknown parent also has depth 0 and passes the test above, so it has to be caught here.
  if (parent !== null && !findFolder(state, parent)) return null;
  const folder = { id, name: uniqueFolderName(state, parent, cleanFolderName(name) || NEW_FOLDER), parent };
  return { ...state, folders: [...state.folders, folder] };
}

/** Puts the folder in the place of the one with its id, under a name that is free there. */
function replaceFolder(state: HomeFolders, { id, name, parent }: HomeFolder): HomeFolders {
  const changed = { id, name: uniqueFolderName(state, parent, name, id), parent };
  return { ...state, folders: state.folders.map((folder) => (folder.id === id ? changed : folder)) };
}

/**
 * A blank name keeps the old one. The comparison with the old name is exact, so changing only the
 * case of letters counts as a rename.
 */
export function renameHomeFolder(state: HomeFolders, id: string, text: string): HomeFolders {
  const folder = findFolder(state, id);
  const name = cleanFolderName(text);
  return !folder || name === "" || name === folder.name ? state : replaceFolder(state, { ...folder, name });
}

export function moveHomeFolder(state: HomeFolders, id: string, parent: string | null): HomeFolders {
  const folder = findFolder(state, id);
  if (!folder || folder.parent === parent) return state;
  const below = folderTree(state, id);
  // A folder inside itself or one of its descendants would form a circle that can't be reached
  // from the top level.
  if (parent === id || below.some((entry) => entry.folder.id === parent)) return state;
  // Counts the levels below the folder: 0 without children, 2 with children and grandchildren.
  // Under a parent at depth 5 the latter comes to 5 + 1 + 2 = 8, which still fits.
  const height = Math.max(0, ...below.map(({ depth }) => depth + 1));
  if (folderDepth(state, parent) + 1 + height > MAX_FOLDER_DEPTH) return state;
  return replaceFolder(state, { ...folder, parent });
}

/** What it held goes up one level. `unfiled` are the paths of the projects that are in no folder now. */
export function deleteHomeFolder(
  state: HomeFolders,
  id: string,
): { readonly state: HomeFolders; readonly unfiled: readonly string[] } {
  const deleted = findFolder(state, id);
  if (!deleted) return { state, unfiled: [] };
  const { parent } = deleted;
  const paths = Object.keys(state.placement).filter((path) => state.placement[path] === id);
  // The folder is taken out first, so that a child with the same name can move up without getting
  // a number.
  let next: HomeFolders = { ...state, folders: state.folders.filter((folder) => folder !== deleted) };
  for (const path of paths) next = placeProject(next, path, parent);
  // The children are read from the old state but written to `next`, so each name is chosen among
  // the siblings that have already moved up.
  for (const folder of state.folders) if (folder.parent === id) next = replaceFolder(next, { ...folder, parent });
  return { state: next, unfiled: parent === null ? paths : [] };
}

/**
 * An id that no folder has counts as no folder, so a placement never points to a folder that isn't
 * in the state.
 */
export function placeProject(state: HomeFolders, path: string, folder: string | null): HomeFolders {
  if (folder === null || !findFolder(state, folder)) return removePlacement(state, path);
  return state.placement[path] === folder ? state : { ...state, placement: { ...state.placement, [path]: folder } };
}

export function movePlacement(state: HomeFolders, oldPath: string, newPath: string): HomeFolders {
  const folder = state.placement[oldPath];
  if (folder === undefined || oldPath === newPath) return state;
  // A placement that the new path already had is overwritten.
  return placeProject(removePlacement(state, oldPath), newPath, folder);
}

export function removePlacement(state: HomeFolders, path: string): HomeFolders {
  const { [path]: folder, ...placement } = state.placement;
  return folder === undefined ? state : { ...state, placement };
}
