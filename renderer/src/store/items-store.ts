import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { foldersForPaths, type FiledItem } from "#foundation/model/items/folders-for-paths.ts";
import { bodyItemKey, folderItemKey, type ItemKey } from "#foundation/model/items/item-keys.ts";
import {
  EMPTY_ITEMS_META,
  parentsAfterMove,
  itemsMetaOf,
  type ItemsFolder,
  type ItemsMeta,
} from "#foundation/model/items/items-meta.ts";
import { componentOfFolder, jointOfFolder, nameComponentOfFolder } from "#store/assembly/component-folders.ts";
import { folderUndo } from "#store/assembly/folder-undo.ts";
import { documentStore } from "#store/document/document-store.ts";
import { leaseBlocksEdits } from "#store/edit-lease.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";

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

interface ItemsState extends ItemsMeta {
  /** Grows with each change that came along with a new step: once that is undone, there is nothing to save. */
  readonly broughtBySteps: number;
}

interface ItemsActions {
  /** Without a name the body shows its own again. */
  renameBody(bodyId: string, name?: string): void;
  createFolder(options: NewFolder): string;
  /**
   * In one change. Entries share the folders of their paths, but never use one that was there before. The folders vanish
   * with their step, if they have one.
   */
  fileIntoNewFolders(entries: readonly FiledItem[], featureId?: string): void;
  renameFolder(folderId: string, name: string): void;
  /** What it held moves to where it stood. */
  deleteFolder(folderId: string): void;
  toggleCollapsed(folderId: string, collapsed?: boolean): void;
  /** Null is the top. Answers false when nothing moved: edits are refused, or a folder would end up in itself. */
  moveToFolder(keys: readonly ItemKey[], folderId: string | null): boolean;
  setItemsMeta(meta: ItemsMeta): void;
  /** Names and places for the bodies of a new step. */
  followNewStep(changes: Partial<ItemsMeta>): void;
}

/** Not part of undo: an undone step finds its folder and its bodies' names again. */
export const itemsStore = createStore<ItemsState & ItemsActions>((set, get) => {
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

  const newFolder = (name: string, featureId: string | undefined): ItemsFolder => ({
    id: newFolderId(),
    name,
    collapsed: false,
    ...(featureId === undefined ? {} : { featureId }),
  });
  const undo = folderUndo(get, set);

  return {
    ...EMPTY_ITEMS_META,
    broughtBySteps: 0,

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
      const folder = newFolder(name.trim() || freeFolderName(folders), featureId);
      const { id } = folder;
      if (isForComponent) undo.expectComponent(id);
      const change = {
        folders: [...folders, folder],
        parent: {
          ...parent,
          ...(parentId === undefined ? {} : { [folderItemKey(id)]: parentId }),
          ...Object.fromEntries(keys.map((key) => [key, id])),
        },
      };
      if (featureId === undefined) set(change);
      else get().followNewStep(change);
      return id;
    },

    fileIntoNewFolders(entries, featureId) {
      const made = foldersForPaths(entries, (name) => newFolder(name.trim() || "Folder", featureId));
      const { folders, parent } = get();
      if (made.folders.length > 0) {
        set({ folders: [...folders, ...made.folders], parent: { ...parent, ...made.parent } });
      }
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
      undo.remove(folderId);
    },

    toggleCollapsed: (folderId, collapsed) =>
      changeFolder(folderId, (folder) => ({ collapsed: collapsed ?? !folder.collapsed })),

    moveToFolder(keys, folderId) {
      if (leaseBlocksEdits()) return false;
      const meta = get();
      const moved = new Set<string>(keys);
      const parent =
        folderId === null
          ? Object.fromEntries(Object.entries(meta.parent).filter(([key]) => !moved.has(key)))
          : parentsAfterMove(meta, keys, folderId);
      if (parent) set({ parent });
      return parent !== undefined;
    },

    setItemsMeta: (meta) => set(itemsMetaOf(meta)),
    followNewStep: (changes) => set({ ...changes, broughtBySteps: get().broughtBySteps + 1 }),
  };
});

function freeFolderName(folders: readonly ItemsFolder[]): string {
  const names = new Set(folders.map(({ name }) => name));
  let number = folders.length + 1;
  while (names.has(`Folder ${number}`)) number += 1;
  return `Folder ${number}`;
}
