/*
 * Exercises the items store, which keeps body names, folders and what lies in which folder,
 * together with the stores that it reaches into. Most tests arrange folders through the store's
 * own actions and then compare `folders`, `parent` and `names`. The lease test adds a holder who
 * blocks edits, and the tests with components change the document store, whose assembly the items
 * store consults for ids, names and joints. Before each test the folders are emptied, but the
 * folder counter inside the store runs on, so expected ids are derived from a fresh folder and not
 * written out.
 */
import { beforeEach, expect, it, onTestFinished, vi } from "vitest";

import { EMPTY_ASSEMBLY, EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { bodyItemKey, folderItemKey } from "#foundation/model/items/item-keys.ts";
import { EMPTY_ITEMS_META, itemsMetaOf } from "#foundation/model/items/items-meta.ts";
import { documentStore } from "#store/document/document-store.ts";
import { acquireLease, releaseLease, runUnderLease } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { setNotifier } from "#store/notices.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";

/**
 * A function and not a snapshot: each change replaces the state, so every read has to go through a
 * new call.
 */
const items = itemsStore.getState;
const nut = bodyItemKey("body:nut");
const bolt = bodyItemKey("body:bolt");

beforeEach(() => items().setItemsMeta(EMPTY_ITEMS_META));

// The search starts at the number of folders plus one. With "Folder 1" deleted one folder is left,
// so it tries 2, finds that taken and gives "Folder 3". A blank name counts as none when creating
// and changes nothing when renaming.
it("names folders by the first free number", () => {
  const first = items().createFolder({});
  const second = items().createFolder({ name: "  " });
  items().deleteFolder(first);
  items().createFolder({});
  items().renameFolder(second, " ");
  expect(items().folders.map(({ name }) => name)).toEqual(["Folder 2", "Folder 3"]);
  expect(items().folders.map(({ id }) => id)).not.toContain(first);
});

it("never gives a folder the id of one that was loaded", () => {
  // Asks the counter where it stands: if this folder is "folder-5", `next` is 6, the id that the
  // store would give out next.
  const next = Number(items().createFolder({}).replace("folder-", "")) + 1;
  const loaded = { id: `folder-${next}`, name: "Loaded", collapsed: false };
  // Loading does not move the counter, so the next id is taken without the counter knowing, and
  // `createFolder` must step over it to `next + 1`.
  items().setItemsMeta({ ...EMPTY_ITEMS_META, folders: [loaded] });
  expect(items().createFolder({})).toBe(`folder-${next + 1}`);
});

it("never makes a new folder the one of a component that has lost its own", () => {
  const next = Number(items().createFolder({}).replace("folder-", "")) + 1;
  // No folder has this id, only a component refers to it. A new folder with it would silently
  // become the folder of "Lid".
  const component = { id: "comp-1", name: "Lid", folderId: `folder-${next}` };
  documentStore.getState().loadDocument([], {
    assemblyDocument: { ...EMPTY_ASSEMBLY_DOCUMENT, assembly: { ...EMPTY_ASSEMBLY, components: [component] } },
  });
  expect(items().createFolder({})).toBe(`folder-${next + 1}`);
});

it("moves what a deleted folder held to where the folder stood", () => {
  const outer = items().createFolder({ keys: [nut] });
  const inner = items().createFolder({ parentId: outer, keys: [bolt] });
  items().deleteFolder(inner);
  // The entry of the inner folder itself is gone as well, so `parent` keeps no key of a deleted
  // folder.
  expect(items().parent).toEqual({ [nut]: outer, [bolt]: outer });
  items().deleteFolder(outer);
  // What stands at the top has no entry in `parent`, so an empty record means that both bodies are
  // there.
  expect(items().parent).toEqual({});
});

it("refuses to move a folder into itself or into what it holds", () => {
  const outer = items().createFolder({});
  const inner = items().createFolder({ parentId: outer });
  const before = itemsMetaOf(items());
  // The nut alone could move, but a refused folder holds back the whole call: a move is done
  // entirely or not at all.
  expect(items().moveToFolder([nut, folderItemKey(outer)], inner)).toBe(false);
  expect(items().moveToFolder([folderItemKey(outer)], outer)).toBe(false);
  expect(items().moveToFolder([nut], "folder-gone")).toBe(false);
  expect(itemsMetaOf(items())).toEqual(before);

  // The inner folder has to leave the outer one first. After that the outer one may go into it, as
  // there is no longer a circle.
  expect(items().moveToFolder([folderItemKey(inner), nut], null)).toBe(true);
  expect(items().moveToFolder([folderItemKey(outer)], inner)).toBe(true);
  expect(items().parent).toEqual({ [folderItemKey(outer)]: inner });
});

it("tells of no change when an open folder is opened, as for a row that is renamed in it", () => {
  const folder = items().createFolder({ name: "Case", keys: [nut] });
  // Counts replacements of the state. Listeners take each one for an unsaved change, so an action
  // without effect must not replace the folders.
  const onChange = vi.fn();
  onTestFinished(itemsStore.subscribe(onChange));
  items().toggleCollapsed(folder, false);
  items().renameFolder(folder, "Case");
  expect(onChange).not.toHaveBeenCalled();
  items().toggleCollapsed(folder);
  expect(onChange).toHaveBeenCalledOnce();
});

it("is edited only by the holder of the lease, but folds for everyone", async () => {
  const folder = items().createFolder({ name: "Case" });
  const lease = acquireLease({ holder: "assistant", label: "Assistant" });
  // Three edits in one, used both outside and under the lease. Only the move gives an answer, so
  // the first two are judged by the metadata afterwards.
  const edit = (): boolean => {
    items().renameBody("body:nut", " M5 nut ");
    items().renameFolder(folder, "Housing");
    return items().moveToFolder([nut], folder);
  };
  const before = itemsMetaOf(items());
  expect(edit()).toBe(false);
  items().deleteFolder(folder);
  expect(itemsMetaOf(items())).toEqual(before);
  // Folding does not ask for the lease, which is why the final comparison expects `collapsed:
  // true`.
  items().toggleCollapsed(folder);

  await expect(runUnderLease(lease?.id, edit)).resolves.toBe(true);
  releaseLease(lease?.id ?? "");
  expect(itemsMetaOf(items())).toEqual({
    names: { "body:nut": "M5 nut" },
    folders: [{ id: folder, name: "Housing", collapsed: true }],
    parent: { [nut]: folder },
  });
  // Without a name the entry is removed, not left as an empty text.
  items().renameBody("body:nut");
  expect(items().names).toEqual({});
});

it("keeps the folder of a part that a joint moves, and calls the part like it", () => {
  const notified = vi.fn<(text: string) => void>();
  setNotifier(notified);
  // Kept to put back afterwards, since `beforeEach` empties only the items and not the document.
  const { assemblyDocument } = documentStore.getState();
  onTestFinished(() => {
    setNotifier(null);
    documentStore.setState({ assemblyDocument });
  });
  const folders = ["a", "b"].map((id) => ({ id, name: id, collapsed: false }));
  items().setItemsMeta({ ...EMPTY_ITEMS_META, folders, parent: { [nut]: "a" } });
  const assembly = assemblyOf([jointOf("Hinge", "base", "a")]);
  documentStore.setState({ assemblyDocument: { ...EMPTY_ASSEMBLY_DOCUMENT, assembly } });
  // Folder "a" belongs to a component that the joint moves, so it stays and gives the one notice.
  // Folder "b" has no such joint and goes.
  for (const { id } of folders) items().deleteFolder(id);
  expect([items().folders.map(({ id }) => id), items().parent]).toEqual([["a"], { [nut]: "a" }]);
  expect(notified).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('"Hinge"'), "warning");

  const store = documentStore.getState();
  store.commitAssemblyDocument({ assembly: { ...assembly, joints: [] } });
  items().renameFolder("a", " Crank ");
  // Undo leaves the name of the folder, and so that of the part.
  for (const step of ["undo", "redo"] as const) {
    store[step]();
    const { components } = documentStore.getState().assemblyDocument.assembly;
    expect(components.map(({ name }) => name)).toEqual(["base", "Crank", "b", "c"]);
  }
  // The first name only makes the body match its folder "Crank". The second then finds the folder
  // named after the body, with the body alone in it, and so renames folder and component to
  // "Lever".
  for (const name of ["Crank", "Lever"]) items().renameBody("body:nut", name);
  expect(documentStore.getState().assemblyDocument.assembly.components[1]?.name).toBe("Lever");

  // Brings the joint back and removes it by a new step, so that folder "a" can be deleted.
  store.undo();
  store.commitAssemblyDocument({ assembly: { ...assembly, joints: [] } });
  items().deleteFolder("a");
  expect(items().parent).toEqual({});
  // A single undo restores the folder and also the place of the nut in it.
  store.undo();
  expect([items().folders.map(({ id }) => id), items().parent]).toEqual([["a"], { [nut]: "a" }]);
});
