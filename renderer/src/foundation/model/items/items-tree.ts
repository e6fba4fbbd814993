import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { folderItemKey, type ItemKey } from "./item-keys.ts";
import { deadFeatureFolders, folderHolding, type ItemsFolder, type ItemsMeta } from "./items-meta.ts";

export interface ItemsRow {
  readonly key: ItemKey;
}

export interface ItemsFolderNode<Row extends ItemsRow> {
  readonly type: "folder";
  readonly folder: ItemsFolder;
  readonly key: ItemKey;
  readonly children: readonly ItemsTreeNode<Row>[];
}

export type ItemsTreeNode<Row extends ItemsRow> =
  | ItemsFolderNode<Row>
  | { readonly type: "leaf"; readonly row: Row; readonly key: ItemKey };

/**
 * Sorts the rows into their folders; in each place the folders come first. Given the steps that exist, the folders of
 * others are taken away, and those of steps that hold nothing are not shown.
 */
export function buildItemsTree<Row extends ItemsRow>(
  rows: readonly Row[],
  meta: ItemsMeta,
  liveFeatureIds?: ReadonlySet<string>,
): readonly ItemsTreeNode<Row>[] {
  const dead = liveFeatureIds ? deadFeatureFolders(meta, liveFeatureIds) : new Set<string>();
  const shown = meta.folders.filter(({ id }) => !dead.has(id));
  const shownIds = new Set(shown.map(({ id }) => id));
  const placeOf = ({ key }: ItemsRow): string | undefined => {
    const folderId = folderHolding(key, meta, dead);
    return folderId !== undefined && shownIds.has(folderId) ? folderId : undefined;
  };
  const foldersByPlace = groupBy(
    shown.map((folder) => ({ folder, key: folderItemKey(folder.id) })),
    placeOf,
  );
  const rowsByPlace = groupBy(rows, placeOf);

  // Folders that hold one another are never reached from the top.
  const childrenOf = (place: string | undefined): readonly ItemsTreeNode<Row>[] => [
    ...(foldersByPlace.get(place) ?? [])
      .map(({ folder, key }) => ({ type: "folder", folder, key, children: childrenOf(folder.id) }) as const)
      .filter(({ folder, children }) => !liveFeatureIds || folder.featureId === undefined || children.length > 0),
    ...(rowsByPlace.get(place) ?? []).map((row) => ({ type: "leaf", row, key: row.key }) as const),
  ];
  return childrenOf(undefined);
}

/** The items below a node, as they follow one another in the tree. */
export const treeLeafKeys = (node: ItemsTreeNode<ItemsRow>): readonly ItemKey[] =>
  node.type === "leaf" ? [node.key] : node.children.flatMap(treeLeafKeys);

/** The items that no collapsed folder hides. */
export const visibleTreeKeys = (nodes: readonly ItemsTreeNode<ItemsRow>[]): readonly ItemKey[] =>
  nodes.flatMap((node) => {
    if (node.type === "leaf") return [node.key];
    return node.folder.collapsed ? [] : visibleTreeKeys(node.children);
  });
