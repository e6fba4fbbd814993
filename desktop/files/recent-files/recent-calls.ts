/*
 * Keeps the list of recent projects in a JSON file and answers the page's calls about it. Each
 * call reads the list or passes an edit to the state file, which applies waiting edits in order;
 * what the list shows of a file, its time and picture, is read from the disk anew. Calls that read
 * or copy a listed project look its path up in the list first, while locating takes the new path
 * from a dialog.
 */
import { join } from "node:path";

import type { BridgeHandlers } from "../../contract/bridge-kinds.ts";
import type { RecentFileEntry } from "../../contract/desktop-bridge.ts";
import type { DesktopShell } from "../../shell/desktop-shell.ts";
import type { AuthorizedPaths } from "../authorized-paths.ts";
import { ORVK_FILTERS, readOrvkFile, readProjectFile } from "../orvk-file.ts";
import { createStateFile } from "../state-file.ts";
import type { WriteQueue } from "../write-queue.ts";

import { createDetailsReader } from "./details-reader.ts";
import { readRecentDetails, type RecentDetails } from "./entry-details.ts";
import { copyProject } from "./project-copy.ts";
import {
  addRecentFile,
  fileAt,
  parseRecentFilesState,
  putFirst,
  type RecentFile,
  type RecentFilesState,
  relocateRecentFile,
  removeRecentFile,
  setRecentFileKept,
} from "./recent-list.ts";

interface RecentFilesParts extends Pick<DesktopShell, "chooseFile" | "dataFolder"> {
  readonly paths: AuthorizedPaths;
  readonly queue: WriteQueue;
  /** The page shows the project now. */
  readonly onOpened: (path: string) => void;
}

interface RecentFiles {
  /**
   * Takes in every bridge call whose name starts with "recentFiles.", so that one without a
   * handler here fails the type check.
   */
  readonly handlers: Pick<BridgeHandlers, Extract<keyof BridgeHandlers, `recentFiles.${string}`>>;
  /** Puts a project that was opened or saved at the top of the list. */
  readonly remember: (path: string) => Promise<void>;
}

/** The list of the projects that the user last worked on. */
export function createRecentFiles({ chooseFile, dataFolder, paths, queue, onOpened }: RecentFilesParts): RecentFiles {
  const list = createStateFile(join(dataFolder, "korvath-recent-files.json"), parseRecentFilesState, queue);
  const readDetails = createDetailsReader();
  // Resolves even if the list couldn't be written, so callers can't tell from it that an edit was
  // stored.
  const change = async (edit: (state: RecentFilesState) => RecentFilesState): Promise<void> => {
    // The list is a convenience, and must not get in the way of opening or saving.
    await list.change(edit).catch(() => {});
  };
  // The time is taken when the edit is applied, not when it is asked for.
  const remember = (path: string): Promise<void> =>
    change((state) => addRecentFile(state, path, new Date().toISOString()));
  // The page's path serves only as a key, compared exactly; callers go on with the path of the
  // entry found.
  const listed = async (path: unknown): Promise<RecentFile> => {
    const checked = textPath(path);
    const { entries } = await list.read();
    const entry = entries.find((candidate) => candidate.path === checked);
    if (entry) return entry;
    throw new Error("Not a recent file");
  };

  return {
    remember,
    handlers: {
      async "recentFiles.list"() {
        const { entries } = await list.read();
        const details = await readDetails(entries.map(({ path }) => path));
        // A path that is absent from the map gives undefined, which withDetails tells apart from
        // null.
        return entries.map((entry) => withDetails(entry, details.get(entry.path)));
      },
      async "recentFiles.keep"(path, keep) {
        if (typeof path !== "string" || typeof keep !== "boolean") throw new Error("Invalid arguments");
        // For a path that isn't listed, this changes nothing.
        await change((state) => setRecentFileKept(state, path, keep));
      },
      async "recentFiles.duplicate"(path) {
        const source = await listed(path);
        const copyPath = await copyProject(source.path);
        paths.authorize(copyPath);
        // The copy takes over `kept` from its source. Going through `remember` would lose it, as
        // that looks for an earlier entry with the path of the copy.
        const copy = { ...source, ...fileAt(copyPath), openedAt: new Date().toISOString() };
        await change((state) => putFirst(state, copy));
        return withDetails(copy, await readRecentDetails(copy.path));
      },
      async "recentFiles.confirmOpened"(path) {
        const opened = paths.check(path);
        paths.confirmOpened(opened);
        // Comes before the list is written, so the report that the project is open doesn't wait
        // for the disk.
        onOpened(opened);
        await remember(opened);
      },
      async "recentFiles.remove"(path) {
        const removed = textPath(path);
        // Only the entry goes; the project stays on the disk.
        await change((state) => removeRecentFile(state, removed));
      },
      "recentFiles.openPath": async (path) => readOrvkFile((await listed(path)).path, paths),
      async "recentFiles.locate"(oldPath) {
        const moved = textPath(oldPath);
        const path = await chooseFile({ kind: "open", title: "Locate Project", filters: ORVK_FILTERS });
        if (path === null) return null;
        paths.authorizeOpening(path);
        // Read before the list is changed: a file that can't be read makes the call fail, and the
        // entry still leads to the old path.
        const project = await readProjectFile(path, paths);
        await change((state) => relocateRecentFile(state, moved, path));
        return project;
      },
    },
  };
}

function textPath(path: unknown): string {
  if (typeof path === "string") return path;
  throw new Error("Invalid path");
}

/** Without details, as of a file that doesn't answer, nothing says that it is missing. */
function withDetails(entry: RecentFile, details: RecentDetails | null | undefined): RecentFileEntry {
  // Null gives `missing: true` with no time and no picture; details that were read give `missing:
  // false` and replace both.
  return { ...entry, missing: details === null, ...(details ?? { modifiedAt: null, thumbnail: null }) };
}
