import { folderItemKey } from "#foundation/model/items/item-keys.ts";
import {
  parentsAfterMove,
  withoutFolders,
  type ItemsFolder,
  type ItemsMeta,
} from "#foundation/model/items/items-meta.ts";
import { documentStore } from "#store/document/document-store.ts";

import { componentOfFolder, jointOfFolder } from "./component-folders.ts";

interface RemovedFolder {
  readonly folder: ItemsFolder;
  readonly outer: string | undefined;
  readonly keys: readonly string[];
  /** It went with its component, and not because the user deleted it. */
  readonly isUndone: boolean;
}

interface FolderUndo {
  /** The next change of the document brings the component of this folder. */
  expectComponent(folderId: string): void;
  /** What it held moves to where it stood. */
  remove(folderId: string): void;
}

/** Undo passes folders by, but those of components have to come and go with them. */
export function folderUndo(get: () => ItemsMeta, set: (changes: Partial<ItemsMeta>) => void): FolderUndo {
  let removed: readonly RemovedFolder[] = [];
  /** How many changes could be undone before the one that brought the folder's component. */
  const changesBefore = new Map<string, number>();

  const remove = (folderId: string, isUndone: boolean): void => {
    const meta = get();
    const folder = meta.folders.find(({ id }) => id === folderId);
    const outer = meta.parent[folderItemKey(folderId)];
    const keys = Object.keys(meta.parent).filter((key) => meta.parent[key] === folderId);
    if (folder) removed = [...removed, { folder, outer, keys, isUndone }];
    set(withoutFolders(meta, new Set([folderId])));
  };
  const putBack = ({ folder, outer, keys }: RemovedFolder): void => {
    const meta = get();
    if (meta.folders.some(({ id }) => id === folder.id)) return;
    const folders = [...meta.folders, folder];
    const parent = { ...meta.parent, ...Object.fromEntries(keys.map((key) => [key, folder.id])) };
    const moved =
      outer === undefined ? undefined : parentsAfterMove({ folders, parent }, [folderItemKey(folder.id)], outer);
    set({ folders, parent: moved ?? parent });
  };

  documentStore.subscribe(({ assemblyDocument, documentGeneration, history }, former) => {
    if (documentGeneration !== former.documentGeneration) {
      removed = [];
      changesBefore.clear();
    }
    if (assemblyDocument === former.assemblyDocument) return;
    // A joint that undo brings back would move nothing without the folder of its part.
    const needed = removed.filter(({ folder: { id }, isUndone }) => (isUndone ? componentOfFolder : jointOfFolder)(id));
    removed = removed.filter((each) => !needed.includes(each));
    // The last one may have held the others.
    for (const each of needed.toReversed()) putBack(each);

    if (!history.canRedo) return;
    const { depth } = documentStore.getState().markHistory();
    for (const { id } of get().folders) {
      if (depth <= (changesBefore.get(id) ?? -1) && !componentOfFolder(id)) remove(id, true);
    }
  });

  return {
    expectComponent: (folderId) => changesBefore.set(folderId, documentStore.getState().markHistory().depth),
    remove: (folderId) => remove(folderId, false),
  };
}
