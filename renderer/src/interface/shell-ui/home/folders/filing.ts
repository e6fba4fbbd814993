/** Keeps folders and the recent list in step: a filed project stays listed however many others are opened. */
import { getHost } from "#interface/host/get-host.ts";
import { notify } from "#store/notices.ts";

import { createHomeFolder, deleteHomeFolder, placeProject } from "./edit-folders.ts";
import { homeFolderStore } from "./home-folder-store.ts";
import { folderOfProject } from "./home-folders.ts";

const newFolderId = (): string => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;

function keepListed(path: string, keep: boolean): void {
  getHost()
    .recentFiles?.keep(path, keep)
    .catch(() => {});
}

/** Taken out of their folders while Home goes on showing them: until it closes, they can be opened and filed again. */
const takenOut = new Set<string>();

/** Lets projects that are in no folder any more age out of the recent list. */
export function releaseTakenOut(): void {
  const { state } = homeFolderStore.getState();
  for (const path of takenOut) if (folderOfProject(state, path) === null) keepListed(path, false);
  takenOut.clear();
}

export function fileProject(path: string, folder: string | null): void {
  homeFolderStore.getState().update((state) => placeProject(state, path, folder));
  if (folder === null) takenOut.add(path);
  else keepListed(path, true);
}

/** Answers its id; null after telling the user that it doesn't fit. */
export function addFolder(parent: string | null): string | null {
  const { state, update } = homeFolderStore.getState();
  const id = newFolderId();
  const next = createHomeFolder(state, parent, id);
  if (next) update(() => next);
  else notify("No more folders fit here.", "warning");
  return next && id;
}

export function deleteFolder(id: string): void {
  const { state, update } = homeFolderStore.getState();
  const { state: next, unfiled } = deleteHomeFolder(state, id);
  update(() => next);
  for (const path of unfiled) takenOut.add(path);
}
