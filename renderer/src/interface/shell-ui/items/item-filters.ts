/*
 * Defines the type filters of the items tree and applies them. A filter is matched by the kind of
 * an entry; the choice of filters depends on what the project holds, and folders left without any
 * item can be cut from the tree.
 */
import type { ItemsTreeNode } from "#foundation/model/items/items-tree.ts";

import type { ItemsEntry, ItemsEntryKind } from "./items-entries.ts";

export interface ItemTypeFilter {
  readonly id: string;
  readonly label: string;
  /** All, without them. */
  readonly kinds?: readonly ItemsEntryKind[];
  /** Offered only in projects that have such items. */
  readonly isRare?: true;
}

export const ALL_ITEMS: ItemTypeFilter = { id: "all", label: "All" };

/**
 * A mesh passes two filters, "Bodies" and the rarer "Meshes".
 */
const ITEM_TYPE_FILTERS: readonly ItemTypeFilter[] = [
  ALL_ITEMS,
  { id: "bodies", label: "Bodies", kinds: ["body", "mesh"] },
  { id: "sketches", label: "Sketches", kinds: ["sketch"] },
  { id: "meshes", label: "Meshes", kinds: ["mesh"], isRare: true },
  { id: "construction", label: "Datums", kinds: ["plane", "axis"], isRare: true },
  { id: "images", label: "Images", kinds: ["image"], isRare: true },
];

export const passesFilter = ({ kinds }: ItemTypeFilter, { kind }: ItemsEntry): boolean => kinds?.includes(kind) ?? true;

/**
 * The current filter stays on offer after its last item is gone, or the choice would point at
 * nothing. It is compared by identity, so it must be one of the objects above.
 */
export const offeredFilters = (entries: readonly ItemsEntry[], current: ItemTypeFilter): readonly ItemTypeFilter[] =>
  ITEM_TYPE_FILTERS.filter(
    (filter) => !filter.isRare || filter === current || entries.some((entry) => passesFilter(filter, entry)),
  );

export const pruneEmptyFolders = (nodes: readonly ItemsTreeNode<ItemsEntry>[]): readonly ItemsTreeNode<ItemsEntry>[] =>
  nodes.flatMap((node): readonly ItemsTreeNode<ItemsEntry>[] => {
    if (node.type === "leaf") return [node];
    // Children are pruned first, so a folder that holds nothing but empty folders goes too.
    const children = pruneEmptyFolders(node.children);
    return children.length > 0 ? [{ ...node, children }] : [];
  });
