import { folderItemKey, type ItemKey } from "./item-keys.ts";
import type { ItemsFolder, ItemsMeta } from "./items-meta.ts";

export interface FiledItem {
  readonly key: ItemKey;
  /** Names of folders, from the outermost inwards. */
  readonly path: readonly string[];
}

/** Makes the folders of all the paths, which share their beginnings, and puts the items into them. */
export function foldersForPaths(
  items: readonly FiledItem[],
  makeFolder: (name: string) => ItemsFolder,
): Pick<ItemsMeta, "folders" | "parent"> {
  const made = new Map<string, ItemsFolder>();
  const parent: Record<string, string> = {};
  for (const { key, path } of items) {
    let outerId: string | undefined;
    for (const name of path) {
      const place = `${outerId}/${name}`;
      const folder = made.get(place) ?? makeFolder(name);
      made.set(place, folder);
      if (outerId !== undefined) parent[folderItemKey(folder.id)] = outerId;
      outerId = folder.id;
    }
    if (outerId !== undefined) parent[key] = outerId;
  }
  return { folders: [...made.values()], parent };
}
