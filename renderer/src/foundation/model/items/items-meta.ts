import { mapChanged } from "#foundation/basics/values/map-changed.ts";

import { folderItemKey, type ItemKey } from "./item-keys.ts";

export interface ItemsFolder {
  readonly id: string;
  readonly name: string;
  readonly collapsed: boolean;
  /** The step that the folder belongs to and vanishes with. */
  readonly featureId?: string;
  /** The steps that hold its bodies since Merge History, until that is undone. Never saved. */
  readonly mergedInto?: readonly string[];
}

/** What the user added to the list of the model's items: names, folders, and which folder holds what. */
export interface ItemsMeta {
  /** The user's names of bodies, by body id. */
  readonly names: Readonly<Record<string, string>>;
  readonly folders: readonly ItemsFolder[];
  /** Folder ids by item key; whatever has no entry stands at the top. */
  readonly parent: Readonly<Record<string, string>>;
}

export const EMPTY_ITEMS_META: ItemsMeta = { names: {}, folders: [], parent: {} };

export const itemsMetaOf = ({ names, folders, parent }: ItemsMeta): ItemsMeta => ({ names, folders, parent });

export const isItemsMetaEmpty = ({ names, folders, parent }: ItemsMeta): boolean =>
  folders.length === 0 && Object.keys(names).length === 0 && Object.keys(parent).length === 0;

export interface NamedBody {
  readonly id: string;
  readonly name: string;
}

export const bodyDisplayName = ({ id, name }: NamedBody, { names }: Pick<ItemsMeta, "names">): string =>
  names[id] ?? name;

export const withItemNames = <Body extends NamedBody>(
  bodies: readonly Body[],
  meta: Pick<ItemsMeta, "names">,
): readonly Body[] =>
  bodies.map((body) => {
    const name = bodyDisplayName(body, meta);
    return name === body.name ? body : { ...body, name };
  });

/** The folders of steps that are gone. */
export const deadFeatureFolders = (
  { folders }: Pick<ItemsMeta, "folders">,
  liveFeatureIds: ReadonlySet<string>,
): ReadonlySet<string> =>
  new Set(
    folders
      .filter(
        ({ featureId, mergedInto = [] }) =>
          featureId !== undefined && ![featureId, ...mergedInto].some((id) => liveFeatureIds.has(id)),
      )
      .map((folder) => folder.id),
  );

/** The folders that hold an item, from the innermost outwards; ends where folders hold one another. */
export function* foldersAround(key: string, { parent }: Pick<ItemsMeta, "parent">): Generator<string, void> {
  const met = new Set<string>();
  for (let id = parent[key]; id !== undefined && !met.has(id); id = parent[folderItemKey(id)]) {
    met.add(id);
    yield id;
  }
}

/** From the outermost inwards. */
export const folderNamesAround = (key: string, meta: Pick<ItemsMeta, "folders" | "parent">): readonly string[] =>
  [...foldersAround(key, meta)]
    .toReversed()
    .flatMap((id) => meta.folders.find((folder) => folder.id === id)?.name ?? []);

/** The folder that holds the item when those folders are taken away and their contents stay where they were. */
export function folderHolding(
  key: string,
  meta: Pick<ItemsMeta, "parent">,
  removed: ReadonlySet<string>,
): string | undefined {
  for (const folderId of foldersAround(key, meta)) if (!removed.has(folderId)) return folderId;
  return undefined;
}

/** What these folders held moves to where they stood. */
export function withoutFolders(meta: ItemsMeta, removed: ReadonlySet<string>): ItemsMeta {
  if (removed.size === 0) return meta;
  const removedKeys = new Set<string>([...removed].map(folderItemKey));
  const parent: Record<string, string> = {};
  for (const key of Object.keys(meta.parent)) {
    const folderId = removedKeys.has(key) ? undefined : folderHolding(key, meta, removed);
    if (folderId !== undefined) parent[key] = folderId;
  }
  return { names: meta.names, folders: meta.folders.filter(({ id }) => !removed.has(id)), parent };
}

/** For whoever can't undo: without the folders of steps that are gone, and with merged ones as the user's own. */
export function pruneItemsMeta(meta: ItemsMeta, liveFeatureIds: ReadonlySet<string>): ItemsMeta {
  const pruned = withoutFolders(meta, deadFeatureFolders(meta, liveFeatureIds));
  const folders = mapChanged(pruned.folders, (folder) => {
    if (!folder.mergedInto) return folder;
    const { featureId, mergedInto: _, ...own } = folder;
    return featureId !== undefined && liveFeatureIds.has(featureId) ? { ...own, featureId } : own;
  });
  return folders === pruned.folders ? pruned : { ...pruned, folders };
}

/** Which folder holds what once the items are in this one; undefined if it is gone, or would end up in itself. */
export function parentsAfterMove(
  { folders, parent }: Pick<ItemsMeta, "folders" | "parent">,
  keys: readonly ItemKey[],
  folderId: string,
): ItemsMeta["parent"] | undefined {
  const target = folderItemKey(folderId);
  const inItself = new Set([target, ...[...foldersAround(target, { parent })].map(folderItemKey)]);
  if (!folders.some(({ id }) => id === folderId) || keys.some((key) => inItself.has(key))) return undefined;
  return { ...parent, ...Object.fromEntries(keys.map((key) => [key, folderId])) };
}
