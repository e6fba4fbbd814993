import { dirname } from "node:path";
import { setTimeout as delay } from "node:timers/promises";

import { readRecentDetails, type RecentDetails } from "./entry-details.ts";

/**
 * A file on a network share that has gone may hang for minutes, and holds one of the four threads that read and write
 * everything for the program.
 */
const MOST_READERS = 2;
const LONGEST_SILENCE_MS = 1000;

/** Null for a file that is gone or can't be read; one that doesn't answer is left out. */
type ReadDetails = (paths: readonly string[]) => Promise<ReadonlyMap<string, RecentDetails | null>>;

export function createDetailsReader(): ReadDetails {
  /** Each still has a reader that waits in it. */
  const hangingFolders = new Set<string>();
  let lastRead: Promise<unknown> = Promise.resolve();

  const read: ReadDetails = async (paths) => {
    const found = new Map<string, RecentDetails | null>();
    // Where one file hangs, the others do as well, so each folder has one reader.
    const folders = new Set(
      paths.map((path) => dirname(path)).filter((folder) => !hangingFolders.has(folder)),
    ).values();
    const busyFolders = new Set<string>();
    let isOver = false;
    const readFolders = async (): Promise<void> => {
      for (const folder of folders) {
        busyFolders.add(folder);
        for (const path of paths) {
          if (dirname(path) === folder && !isOver) found.set(path, await readRecentDetails(path).catch(() => null));
        }
        busyFolders.delete(folder);
        hangingFolders.delete(folder);
        if (isOver) return;
      }
    };
    const all = Promise.all(Array.from({ length: MOST_READERS - hangingFolders.size }, readFolders));
    for (let heard = -1; busyFolders.size > 0 && found.size > heard;) {
      heard = found.size;
      await Promise.race([all, delay(LONGEST_SILENCE_MS, null, { ref: false })]);
    }
    isOver = true;
    for (const folder of busyFolders) hangingFolders.add(folder);
    return new Map(found);
  };

  return (paths) => {
    const result = lastRead.then(() => read(paths));
    lastRead = result;
    return result;
  };
}
