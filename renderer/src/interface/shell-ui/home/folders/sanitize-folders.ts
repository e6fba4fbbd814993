/*
 * Turns whatever was stored into a HomeFolders record. The folders are read first, because both
 * the parents and the placements are then checked against the complete set of accepted ids.
 * Unusable entries are dropped singly, so one of them doesn't cost the user the rest.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import {
  cleanFolderName,
  emptyHomeFolders,
  MAX_HOME_FOLDERS,
  type HomeFolder,
  type HomeFolders,
} from "./home-folders.ts";

const MAX_PATH_LENGTH = 4096;

/** What is usable of a stored value. */
export function sanitizeHomeFolders(value: unknown): HomeFolders {
  if (!isRecord(value) || value.version !== 1) return emptyHomeFolders();
  const accepted = readFolders(Array.isArray(value.folders) ? value.folders : []);
  // Parents are checked after all folders are read, so a child may be stored ahead of its parent.
  const folders = [...accepted.values()].map(({ id, name, parent }) => ({
    id,
    name,
    parent: parent !== null && accepted.has(parent) && !runsInCircle(id, accepted) ? parent : null,
  }));
  const placed = Object.entries(isRecord(value.placement) ? value.placement : {}).flatMap(([path, id]) =>
    isString(id) && accepted.has(id) && path.length <= MAX_PATH_LENGTH ? [[path, id] as const] : [],
  );
  return { version: 1, folders, placement: Object.fromEntries(placed) };
}

function readFolders(list: readonly unknown[]): ReadonlyMap<string, HomeFolder> {
  const accepted = new Map<string, HomeFolder>();
  for (const { id, name: text, parent } of list.filter(isRecord)) {
    if (accepted.size === MAX_HOME_FOLDERS) break;
    const name = isString(text) ? cleanFolderName(text) : "";
    // Of several entries with the same id, the first usable one wins.
    if (!isString(id) || id === "" || accepted.has(id) || name === "") continue;
    if (parent === null || isString(parent)) accepted.set(id, { id, name, parent });
  }
  return accepted;
}

/**
 * Follows the parents upwards until one repeats: a in b and b in a gives a, b, a. A folder that
 * merely hangs below such a circle also answers true. An unknown parent ends the walk.
 */
function runsInCircle(id: string, folders: ReadonlyMap<string, HomeFolder>): boolean {
  const met = new Set<string>();
  for (let at: string | null = id; at !== null; at = folders.get(at)?.parent ?? null) {
    if (met.has(at)) return true;
    met.add(at);
  }
  return false;
}
