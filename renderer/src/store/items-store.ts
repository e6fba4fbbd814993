import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { bodyItemKey, folderItemKey, type ItemKey } from "#foundation/model/items/item-keys.ts";
import {
  EMPTY_ITEMS_META,
  foldersAround,
  itemsMetaOf,
  type ItemsFolder,
  type ItemsMeta,
} from "#foundation/model/items/items-meta.ts";

import { componentOfFolder, jointOfFolder, nameComponentOfFolder } from "./assembly/component-folders.ts";
import { documentStore } from "./document/document-store.ts";
import { leaseBlocksEdits } from "./edit-lease.ts";
import { notify } from "./notices.ts";
import { createStore } from "./observable.ts";

interface NewFolder {
  readonly name?: string;
  /** The folder that it stands in. */
  readonly parentId?: string;
  /** What moves into it. */
  readonly keys?: readonly ItemKey[];
  readonly featureId?: string;
  /** For the component that the next change of the document brings: undone, that takes the folder along. */
  readonly isForComponent?: boolean;
}

interface DeletedFolder {
  readonly folder: ItemsFolder;
  readonly outer: string | undefined;
  readonly keys: readonly string[];
  readonly isUndone: boolean;
}

interface ItemsActions {
  /** Without a name the body shows its own again. */
  renameBody(bodyId: string, name?: string): void;
  createFolder(options: NewFolder): string;
  /**
   * In one change. Entries share the folders of their paths, but never use one that was there before. The folders vanish
   * with their step, if they have one.
   */
  fileIntoNewFolders(
    entries: readonly { readonly key: ItemKey; readonly path: readonly string[] }[],
    featureId?: string,
  ): void;
  renameFolder(folderId: string, name: string): void;
  /** What it held moves to where it stood. */
  deleteFolder(folderId: string): void;
  toggleCollapsed(folderId: string, collapsed?: boolean): void;
  /** Null is the top. Answers false when nothing moved: edits are refused, or a folder would end up in itself. */
  moveToFolder(keys: readonly ItemKey[], folderId: string | null): boolean;
  setItemsMeta(meta: ItemsMeta): void;
}

/** Not part of undo: an undone step finds its folder and its bodies' names again. */
export const itemsStore = createStore<ItemsMeta & ItemsActions>((set, get) => {
  let folderCount = 0;
  const newFolderId = (): string => {
    // A component outlives its folder, and would take the next one with that id for it.
    const { components } = documentStore.getState().assemblyDocument.assembly;
    const taken = new Set([...get().folders.map(({ id }) => id), ...components.map(({ folderId }) => folderId)]);
    let id: string;
    do {
      folderCount += 1;
      id = `folder-${folderCount}`;
    } while (taken.has(id));
    return id;
  };
  const changeFolder = (folderId: string, change: (folder: ItemsFolder) => FieldChanges<ItemsFolder>): void => {
    const { folders } = get();
    const changed = mapChanged(folders, (folder) =>
      folder.id === folderId ? withFields(folder, change(folder)) : folder,
    );
    // Whoever listens takes every replacement for an unsaved change.
    if (changed !== folders) set({ folders: changed });
  };

  let deleted: readonly DeletedFolder[] = [];
  const putBack = ({ folder, outer, keys }: DeletedFolder): void => {
    const { folders, parent } = get();
    if (folders.some(({ id }) => id === folder.id)) return;
    set({
      folders: [...folders, folder],
      parent: { ...parent, ...Object.fromEntries(keys.map((key) => [key, folder.id])) },
    });
    if (outer !== undefined) get().moveToFolder([folderItemKey(folder.id)], outer);
  };
  /** What it held moves to where it stood. */
  const takeAway = (folderId: string, isUndone: boolean): void => {
    const { folders, parent } = get();
    const { [folderItemKey(folderId)]: outer, ...others } = parent;
    const moved = Object.entries(others).flatMap(([key, place]) => {
      if (place !== folderId) return [[key, place]];
      return outer === undefined ? [] : [[key, outer]];
    });
    const folder = folders.find(({ id }) => id === folderId);
    const keys = Object.keys(others).filter((key) => others[key] === folderId);
    if (folder) deleted = [...deleted, { folder, outer, keys, isUndone }];
    set({ folders: folders.filter(({ id }) => id !== folderId), parent: Object.fromEntries(moved) });
  };

  /** How many changes could be undone before the one that brought the folder's component. */
  const changesBefore = new Map<string, number>();
  documentStore.subscribe(({ assemblyDocument, documentGeneration, history }, former) => {
    if (documentGeneration !== former.documentGeneration) {
      deleted = [];
      changesBefore.clear();
    }
    if (assemblyDocument === former.assemblyDocument) return;
    // A joint that undo brings back would move nothing without the folder of its part.
    const needed = deleted.filter(({ folder: { id }, isUndone }) => (isUndone ? componentOfFolder : jointOfFolder)(id));
    deleted = deleted.filter((each) => !needed.includes(each));
    // The last one may have held the others.
    for (const each of needed.toReversed()) putBack(each);

    if (!history.canRedo) return;
    const { depth } = documentStore.getState().markHistory();
    for (const { id } of get().folders) {
      if (depth <= (changesBefore.get(id) ?? -1) && !componentOfFolder(id)) takeAway(id, true);
    }
  });

  return {
    ...EMPTY_ITEMS_META,

    renameBody(bodyId, name = "") {
      if (leaseBlocksEdits()) return;
      const { names, folders, parent } = get();
      const { [bodyId]: former = "", ...others } = names;
      const given = name.trim();
      if (given === former) return;
      set({ names: given === "" ? others : { ...others, [bodyId]: given } });

      // A part of one body is called like it, in joints and parts lists too.
      const folder = folders.find(({ id }) => id === parent[bodyItemKey(bodyId)]);
      const own = findBody(documentStore.getState().evaluation, bodyId)?.name ?? "";
      const isNamedAfterBody = folder?.name === (former || own) && componentOfFolder(folder.id) !== undefined;
      const isAlone = Object.values(parent).filter((id) => id === folder?.id).length === 1;
      if (folder && isNamedAfterBody && isAlone) get().renameFolder(folder.id, given || own);
    },

    createFolder({ name = "", parentId, keys = [], featureId, isForComponent = false }) {
      const { folders, parent } = get();
      const id = newFolderId();
      if (isForComponent) changesBefore.set(id, documentStore.getState().markHistory().depth);
      const folder: ItemsFolder = {
        id,
        name: name.trim() || freeFolderName(folders),
        collapsed: false,
        ...(featureId === undefined ? {} : { featureId }),
      };
      set({
        folders: [...folders, folder],
        parent: {
          ...parent,
          ...(parentId === undefined ? {} : { [folderItemKey(id)]: parentId }),
          ...Object.fromEntries(keys.map((key) => [key, id])),
        },
      });
      return id;
    },

    fileIntoNewFolders(entries, featureId) {
      const owner = featureId === undefined ? {} : { featureId };
      const made = new Map<string, ItemsFolder>();
      const places: Record<string, string> = {};
      for (const { key, path } of entries) {
        let outerId: string | undefined;
        for (const name of path) {
          const place = `${outerId}/${name}`;
          const folder = made.get(place) ?? {
            id: newFolderId(),
            name: name.trim() || "Folder",
            collapsed: false,
            ...owner,
          };
          made.set(place, folder);
          if (outerId !== undefined) places[folderItemKey(folder.id)] = outerId;
          outerId = folder.id;
        }
        if (outerId !== undefined) places[key] = outerId;
      }
      const { folders, parent } = get();
      if (made.size > 0) set({ folders: [...folders, ...made.values()], parent: { ...parent, ...places } });
    },

    renameFolder(folderId, name) {
      const given = name.trim();
      if (given === "" || leaseBlocksEdits()) return;
      changeFolder(folderId, () => ({ name: given }));
      nameComponentOfFolder(folderId, given);
    },

    deleteFolder(folderId) {
      if (leaseBlocksEdits()) return;
      // It would move nothing without the folder.
      const joint = jointOfFolder(folderId);
      if (joint) return notify(`The joint "${joint.name}" needs this folder: delete the joint first.`, "warning");
      takeAway(folderId, false);
    },

    toggleCollapsed: (folderId, collapsed) =>
      changeFolder(folderId, (folder) => ({ collapsed: collapsed ?? !folder.collapsed })),

    moveToFolder(keys, folderId) {
      const { folders, parent } = get();
      if (leaseBlocksEdits()) return false;
      if (folderId === null) {
        const moved = new Set<string>(keys);
        set({ parent: Object.fromEntries(Object.entries(parent).filter(([key]) => !moved.has(key))) });
        return true;
      }
      const target = folderItemKey(folderId);
      const inItself = new Set([target, ...[...foldersAround(target, { parent })].map(folderItemKey)]);
      if (!folders.some(({ id }) => id === folderId) || keys.some((key) => inItself.has(key))) return false;
      set({ parent: { ...parent, ...Object.fromEntries(keys.map((key) => [key, folderId])) } });
      return true;
    },

    setItemsMeta: (meta) => set(itemsMetaOf(meta)),
  };
});

function freeFolderName(folders: readonly ItemsFolder[]): string {
  const names = new Set(folders.map(({ name }) => name));
  let number = folders.length + 1;
  while (names.has(`Folder ${number}`)) number += 1;
  return `Folder ${number}`;
}
