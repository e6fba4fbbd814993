/** Keeps folders and the recent list in step: a filed project stays listed however many others are opened. */
import { getHost } from "#interface/host/get-host.ts";
import { notify } from "#store/notices.ts";

import { createHomeFolder, deleteHomeFolder, placeProject } from "./edit-folders.ts";
import { homeFolderStore } from "./home-folder-store.ts";

const newFolderId = (): string => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;

function keepListed(path: string, keep: boolean): void {
  getHost()
    .recentFiles?.keep(path, keep)
    .catch(() => {});
}

export function fileProject(path: string, folder: string | null): void {
  homeFolderStore.getState().update((state) => placeProject(state, path, folder));
  keepListed(path, folder !== null);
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
  for (const path of unfiled) keepListed(path, false);
}
