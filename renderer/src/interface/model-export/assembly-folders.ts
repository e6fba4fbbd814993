/*
 * Turns a flat list of body ids into nested folders: the ids become rows, the tree builder sorts
 * them into the user's folders, and a recursive walk keeps only names and ids.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { bodyItemKey, type ItemKey } from "#foundation/model/items/item-keys.ts";
import type { ItemsMeta } from "#foundation/model/items/items-meta.ts";
import { buildItemsTree, type ItemsTreeNode } from "#foundation/model/items/items-tree.ts";
import type { AssemblyFolder } from "#kernel/protocol/export-options.ts";

interface BodyRow {
  readonly key: ItemKey;
  readonly bodyId: string;
}

/** The folders of the Items panel as an assembly, without those that would be empty. */
export function assemblyFolders(
  projectName: string,
  bodyIds: readonly string[],
  items: ItemsMeta,
  features: readonly FeatureRecord[],
): AssemblyFolder {
  const rows = bodyIds.map((bodyId): BodyRow => ({ key: bodyItemKey(bodyId), bodyId }));
  const tree = buildItemsTree(rows, items, new Set(features.map(({ id }) => id)));
  return { name: projectName.trim() || "Assembly", children: tree.flatMap(folderChildren) };
}

/**
 * Answers a list, so that flatMap can drop a node. Children come first, so a folder that holds
 * only empty folders goes too; the root stays even without children.
 */
function folderChildren(node: ItemsTreeNode<BodyRow>): AssemblyFolder["children"] {
  if (node.type === "leaf") return [{ bodyId: node.row.bodyId }];
  const children = node.children.flatMap(folderChildren);
  return children.length > 0 ? [{ name: node.folder.name, children }] : [];
}
