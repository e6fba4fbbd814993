/*
 * Fetches the host's recent files and gives the actions that a project's tile can call. Each
 * action combines up to three things: the host, which owns the files; homeFolderStore, which knows
 * the folder by the path; and the list held here, which is edited in place or fetched again.
 * Opening goes through requestOpenFile of the project file store, so that it decides when the file
 * is read.
 */
import { useEffect, useState } from "react";

import { errorText } from "#foundation/basics/text/error-text.ts";
import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { notify } from "#store/notices.ts";

import { movePlacement, removePlacement } from "../folders/edit-folders.ts";
import { fileProject } from "../folders/filing.ts";
import { homeFolderStore } from "../folders/home-folder-store.ts";
import { folderOfProject } from "../folders/home-folders.ts";

import { projectTitle } from "./project-words.ts";

type Entries = readonly RecentFileEntry[];

type ProjectAction = (entry: RecentFileEntry) => Promise<void>;

export interface ProjectActions extends Readonly<Record<"locate" | "remove" | "duplicate", ProjectAction>> {
  /** A file that isn't found is marked as missing. */
  readonly open: (entry: RecentFileEntry, onFound?: () => void) => Promise<void>;
}

/**
 * A host without recent files and a failed call both give an empty list, which leaves null to mean
 * that it is still loading.
 */
const listRecentFiles = async (): Promise<Entries> =>
  (await getHost()
    .recentFiles?.list()
    .catch(() => [])) ?? [];

/** The host's list, fetched afresh for each showing of Home or the File menu, and after a save; null while it loads. */
export function useRecentProjects(): readonly [Entries | null, ProjectActions] {
  const [entries, setEntries] = useState<Entries | null>(null);
  useEffect(() => {
    const refresh = () => void listRecentFiles().then(setEntries);
    refresh();
    // The returned function ends the subscription on unmount. The previous state is compared so
    // that only the end of a save fetches the list, not every change in the store.
    return projectFileStore.subscribe(({ saving }, previous) => {
      if (previous.saving && !saving) refresh();
    });
  }, []);

  const { recentFiles } = getHost();
  const { requestOpenFile } = projectFileStore.getState();
  // Works on the latest list, not on that of the render, so actions that overlap keep each other's
  // edits. A list still loading stays null.
  const change = (edit: (shown: Entries) => Entries): void => setEntries((shown) => shown && edit(shown));
  const actions: ProjectActions = {
    open: (entry, onFound) =>
      requestOpenFile(async () => {
        const project = (await recentFiles?.openPath(entry.path)) ?? null;
        const missing = { ...entry, missing: true };
        // onFound runs before the project is handed over; without a project the tile is marked as
        // missing instead.
        if (project) onFound?.();
        else change((shown) => shown.map((other) => (other.path === entry.path ? missing : other)));
        return project;
      }),
    async locate(entry) {
      try {
        const project = await recentFiles?.locate(entry.path);
        if (!project) return;
        // The folder is bound to the path, so the placement moves to the new path before the list
        // is fetched; otherwise the project would show up at the top level.
        homeFolderStore.getState().update((state) => movePlacement(state, entry.path, project.path));
        setEntries(await listRecentFiles());
        await requestOpenFile(async () => project);
      } catch (error) {
        notify(`Could not locate ${projectTitle(entry)}: ${errorText(error)}`, "warning");
      }
    },
    async remove({ path }) {
      homeFolderStore.getState().update((state) => removePlacement(state, path));
      // The tile goes at once, without waiting for the host.
      change((shown) => shown.filter((other) => other.path !== path));
      await recentFiles?.remove(path).catch(() => {});
    },
    async duplicate(entry) {
      try {
        const copy = await recentFiles?.duplicate(entry.path);
        if (!copy) return;
        const folder = folderOfProject(homeFolderStore.getState().state, entry.path);
        // The copy joins the original's folder. Null is the top level, where nothing has to be
        // filed.
        if (folder !== null) fileProject(copy.path, folder);
        // Drops an entry with the same path first, since tiles are keyed by path.
        change((shown) => [copy, ...shown.filter((other) => other.path !== copy.path)]);
      } catch (error) {
        notify(`Could not duplicate ${projectTitle(entry)}: ${errorText(error)}`, "warning");
      }
    },
  };
  return [entries, actions];
}
