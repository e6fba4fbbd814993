/*
 * Checks how the items tree nests, hides and lists rows, and that pruning the meta for saving
 * gives the same tree as filtering by live steps does while editing. The cases share four rows and
 * one nested meta, and compare trees as plain nested arrays.
 */
import { expect, it } from "vitest";

import { bodyItemKey, folderItemKey, itemKeyKind } from "./item-keys.ts";
import { pruneItemsMeta, type ItemsMeta } from "./items-meta.ts";
import { buildItemsTree, treeLeafKeys, visibleTreeKeys, type ItemsRow, type ItemsTreeNode } from "./items-tree.ts";

const row = (id: string): ItemsRow => ({ key: bodyItemKey(id) });
const a = row("a");
const b = row("b");
const c = row("c");
const d = row("d");

const folder = (id: string, more = {}): ItemsMeta["folders"][number] => ({ id, name: id, collapsed: false, ...more });

/** Case holds the folder of step 1, which holds a folder of the user's. */
const meta: ItemsMeta = {
  names: { a: "Lid" },
  folders: [folder("user"), folder("step", { featureId: "s1" }), folder("case"), folder("empty", { featureId: "s2" })],
  parent: {
    [folderItemKey("step")]: "case",
    [folderItemKey("user")]: "step",
    [a.key]: "step",
    [b.key]: "user",
    [c.key]: "gone",
  },
};

/**
 * A leaf becomes its key, a folder an array of its id followed by its contents.
 */
const outline = (nodes: readonly ItemsTreeNode<ItemsRow>[]): readonly unknown[] =>
  nodes.map((node) => (node.type === "leaf" ? node.key : [node.folder.id, ...outline(node.children)]));
const treeOf = (changed: ItemsMeta, live?: ReadonlySet<string>): readonly unknown[] =>
  outline(buildItemsTree([a, b, c, d], changed, live));

// Row c names a folder that doesn't exist and d has no entry, so both land at the top. The
// childless folder of s2 shows only when no live steps are given.
it("puts folders before items and what has no folder at the top", () => {
  const tree = [["case", ["step", ["user", b.key], a.key]], c.key, d.key];
  expect(treeOf(meta, new Set(["s1", "s2"]))).toEqual(tree);
  expect(treeOf(meta)).toEqual([tree[0], ["empty"], ...tree.slice(1)]);
});

// With s1 gone, its folder vanishes and both user and a move up into case, which held it.
it("shows the contents of a deleted step's folder where the folder was, as the saved file does", () => {
  const live = new Set(["s2"]);
  const tree = [["case", ["user", b.key], a.key], c.key, d.key];
  expect(treeOf(meta, live)).toEqual(tree);

  const saved = pruneItemsMeta(meta, live);
  expect(treeOf(saved, live)).toEqual(tree);
  expect(saved.folders.map(({ id }) => id)).toEqual(["user", "case", "empty"]);
  expect(saved.parent).not.toHaveProperty([folderItemKey("step")]);
  // With every step alive nothing changes, so the very same object comes back.
  expect(pruneItemsMeta(meta, new Set(["s1", "s2"]))).toBe(meta);
});

// The walk from a meets x, then y, then x again and must stop there; both are dead, so a ends at
// the top.
it("ends with folders of deleted steps that hold one another", () => {
  const folders = [folder("x", { featureId: "old" }), folder("y", { featureId: "old" })];
  const looped = {
    ...meta,
    folders,
    parent: { [folderItemKey("x")]: "y", [folderItemKey("y")]: "x", [a.key]: "x" },
  };
  expect(treeOf(looped, new Set())).toEqual([a.key, b.key, c.key, d.key]);
  expect(pruneItemsMeta(looped, new Set()).parent).toEqual({});
});

// Collapsing user hides b from the visible keys, while the leaf keys ignore collapsing.
it("lists the items of a tree without those that a collapsed folder hides", () => {
  const collapsed = { ...meta, folders: meta.folders.with(0, folder("user", { collapsed: true })) };
  const tree = buildItemsTree([a, b, c, d], collapsed);
  expect(visibleTreeKeys(tree)).toEqual([a.key, c.key, d.key]);
  expect(tree.flatMap(treeLeafKeys)).toEqual([b.key, a.key, c.key, d.key]);
});

it("takes the kind of an item from its key, whatever its id holds", () => {
  expect([bodyItemKey("body:extrude:1"), folderItemKey("")].map(itemKeyKind)).toEqual(["body", "folder"]);
});
