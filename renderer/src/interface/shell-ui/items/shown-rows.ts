/*
 * Flattens the folder tree into the list of rows that the panel draws. A row has a key and a
 * depth, and holds either an entry or a folder, which callers tell apart with "folder" in row.
 */
import type { ItemKey } from "#foundation/model/items/item-keys.ts";
import type { ItemsFolder } from "#foundation/model/items/items-meta.ts";
import type { ItemsTreeNode } from "#foundation/model/items/items-tree.ts";

import type { ItemsEntry } from "./items-entries.ts";

type Node = ItemsTreeNode<ItemsEntry>;

export type ShownRow = { readonly key: ItemKey; readonly depth: number } & (
  | { readonly entry: ItemsEntry }
  | { readonly folder: ItemsFolder; readonly contents: readonly ItemsEntry[] }
);

/**
 * Goes through subfolders at any depth, collapsed or not, so a folded row still knows all the
 * items it holds.
 */
const contentsOf = (node: Node): readonly ItemsEntry[] =>
  node.type === "leaf" ? [node.row] : node.children.flatMap(contentsOf);

/** The tree from top to bottom, without what collapsed folders hold. */
export const shownRows = (nodes: readonly Node[], depth = 0): readonly ShownRow[] =>
  nodes.flatMap((node): readonly ShownRow[] => {
    const { key } = node;
    if (node.type === "leaf") return [{ key, depth, entry: node.row }];
    const { folder, children } = node;
    // A folder comes before its children, which lie one level deeper: Outer at 0, Inner at 1, a at
    // 2.
    return [
      { key, depth, folder, contents: contentsOf(node) },
      ...(folder.collapsed ? [] : shownRows(children, depth + 1)),
    ];
  });
