/** The most recent projects, and besides them any that the user keeps in a folder of the Home screen. */
const MAX_RECENT_FILES = 8;
const MAX_KEPT_FILES = 500;

export interface RecentFile {
  readonly path: string;
  readonly name: string;
  /** An ISO 8601 time. */
  readonly openedAt: string;
  /** Stays listed however many others are opened. */
  readonly kept?: true;
}

/** The newest first. */
export interface RecentFilesState {
  readonly version: 1;
  readonly entries: readonly RecentFile[];
}

/** How an entry names its file. */
export const fileAt = (path: string): Pick<RecentFile, "path" | "name"> => ({
  path,
  name: path.split(/[/\\]/).at(-1) || path,
});

function capEntries(entries: readonly RecentFile[]): RecentFilesState {
  let recent = 0;
  let kept = 0;
  const isListed = (entry: RecentFile): boolean =>
    entry.kept ? (kept += 1) <= MAX_KEPT_FILES : (recent += 1) <= MAX_RECENT_FILES;
  return { version: 1, entries: entries.filter(isListed) };
}

/** Puts the file first, instead of any entry that it has. */
export const putFirst = ({ entries }: RecentFilesState, file: RecentFile): RecentFilesState =>
  capEntries([file, ...entries.filter(({ path }) => path !== file.path)]);

export function addRecentFile(state: RecentFilesState, path: string, openedAt: string): RecentFilesState {
  const isKept = state.entries.some((entry) => entry.path === path && entry.kept);
  return putFirst(state, { ...fileAt(path), openedAt, ...(isKept && { kept: true }) });
}

export function setRecentFileKept({ entries }: RecentFilesState, path: string, kept: boolean): RecentFilesState {
  return capEntries(
    entries.map((entry) => {
      if (entry.path !== path) return entry;
      const { kept: _, ...rest } = entry;
      return kept ? { ...rest, kept } : rest;
    }),
  );
}

export const removeRecentFile = ({ entries }: RecentFilesState, path: string): RecentFilesState => ({
  version: 1,
  entries: entries.filter((entry) => entry.path !== path),
});

/** Has the entry lead to where the file is now; it keeps its place. */
export function relocateRecentFile({ entries }: RecentFilesState, oldPath: string, newPath: string): RecentFilesState {
  const relocated = (entry: RecentFile): RecentFile => ({ ...entry, ...fileAt(newPath) });
  return {
    version: 1,
    entries: entries
      .filter(({ path }) => path !== newPath || path === oldPath)
      .map((entry) => (entry.path === oldPath ? relocated(entry) : entry)),
  };
}

/** Takes what it can from a file that may be damaged, or written by another version. */
export function parseRecentFilesState(raw: unknown): RecentFilesState {
  const { version, entries }: Partial<Record<keyof RecentFilesState, unknown>> = Object(raw);
  return capEntries(version === 1 && Array.isArray(entries) ? entries.flatMap(parseEntry) : []);
}

function parseEntry(entry: unknown): RecentFile[] {
  const { path, name, openedAt, kept }: Partial<Record<keyof RecentFile, unknown>> = Object(entry);
  if (typeof path !== "string" || typeof name !== "string" || typeof openedAt !== "string") return [];
  return [{ path, name, openedAt, ...(kept === true && { kept }) }];
}
