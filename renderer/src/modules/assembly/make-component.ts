/*
 * Turns an Items folder or a list of bodies into a component of the assembly. A folder is used as
 * it is; bodies are checked first, then named, and then put into a folder that is either found
 * again or newly made. The assembly passed in is handed to addComponent, and its result goes back
 * to the caller to commit, but a new folder is in the items store at once.
 */
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { bodyOwnerRef } from "#foundation/model/assembly/assembly-scene.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { addComponent } from "#foundation/model/assembly/edits/components.ts";
import { MAX_NAME } from "#foundation/model/assembly/validate-assembly.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

export interface ComponentSource {
  /** The id or name of an Items folder. */
  readonly folder?: string;
  /** Without a folder: they are put into a new one at once. */
  readonly bodyIds?: readonly string[];
  /**
   * Trimmed; a blank one counts as not given, and the name is derived from the source.
   */
  readonly name?: string;
  readonly grounded?: boolean;
}

export function makeComponent(
  assembly: Assembly,
  { folder: folderKey, bodyIds = [], name: givenName = "", grounded }: ComponentSource,
): ReturnType<typeof addComponent> {
  const items = itemsStore.getState();
  if (folderKey !== undefined) {
    // The first folder that matches by id or by name wins. refuseEdit throws, so past this point
    // there is a folder.
    const folder =
      items.folders.find(({ id, name }) => id === folderKey || name === folderKey) ??
      refuseEdit(`No Items folder "${folderKey}"`, "notFound");
    return addComponent(assembly, folder.id, givenName.trim() || folder.name.slice(0, MAX_NAME), grounded);
  }

  const { evaluation } = documentStore.getState();
  // All checks of the bodies come before createFolder, so input refused here leaves no folder
  // behind.
  if (bodyIds.length === 0) refuseEdit("Select bodies or an Items folder");
  const unknown = bodyIds.filter((id) => !findBody(evaluation, id));
  if (unknown.length > 0) refuseEdit(`No body ${unknown.join(", ")}`, "notFound");
  const copy = bodyIds.find((id) => bodyOwnerRef(currentAssemblyScene(), id)?.kind === "instance");
  if (copy !== undefined) refuseEdit(`"${copy}" is a copy of an instance: it moves as that copy`);

  const only = bodyIds.length === 1 ? findBody(evaluation, bodyIds[0] ?? "") : undefined;
  const name =
    givenName.trim() ||
    // Imported bodies may have longer names than a component can be saved with.
    (only ? bodyDisplayName(only, items).slice(0, MAX_NAME) : `Component ${assembly.components.length + 1}`);
  const keys = bodyIds.map(bodyItemKey);
  // The set has one entry when all bodies lie in the same folder. Loose bodies add undefined, so a
  // mix of loose and filed ones shares no parent.
  const [parentId, ...otherParents] = new Set(keys.map((key) => items.parent[key]));
  const shared = parentId !== undefined && otherParents.length === 0 && { parentId };
  // The shared folder is taken again only if it has the wanted name, belongs to no component and
  // holds just as many items as there are keys. With two bodies in a folder of three items, 3 is
  // not 2, and a new folder is made inside the shared one.
  const isLeftOver =
    shared &&
    items.folders.some((folder) => folder.id === parentId && folder.name === name) &&
    Object.values(items.parent).filter((parent) => parent === parentId).length === keys.length &&
    !assembly.components.some(({ folderId }) => folderId === parentId);
  // A component that is deleted leaves its folder.
  const folderId = isLeftOver ? shared.parentId : items.createFolder({ name, keys, ...shared, isForComponent: true });
  return addComponent(assembly, folderId, name, grounded);
}
