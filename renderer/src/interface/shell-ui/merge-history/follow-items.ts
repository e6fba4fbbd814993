import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { bodyItemKey, type ItemKey } from "#foundation/model/items/item-keys.ts";
import { foldersAround } from "#foundation/model/items/items-meta.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { itemsStore } from "#store/items-store.ts";
import { consumedSketchIds, isSketchShown } from "#view/scene/sketch-visibility.ts";

/** From the old ids of the bodies to the new ones. */
type BodyMap = ReadonlyMap<string, string>;

/** The user's names and folders follow the bodies into that step; the old entries stay for whoever undoes the merge. */
export function moveItems(bodyMap: BodyMap, otherItems: readonly ItemKey[], mergedStepId: string | null): void {
  const items = itemsStore.getState();
  const { names, folders, parent } = items;
  const newNames = { ...names };
  const newParent = { ...parent };
  for (const [oldId, newId] of bodyMap) {
    const name = names[oldId];
    const folderId = parent[bodyItemKey(oldId)];
    if (name !== undefined) newNames[newId] = name;
    if (folderId !== undefined) newParent[bodyItemKey(newId)] = folderId;
  }
  const needed = new Set<string>();
  for (const key of [...bodyMap.values()].map(bodyItemKey).concat(otherItems)) {
    for (const folderId of foldersAround(key, { parent: newParent })) needed.add(folderId);
  }
  const kept = mapChanged(folders, (folder) => {
    if (!needed.has(folder.id) || folder.featureId === undefined || mergedStepId === null) return folder;
    return { ...folder, mergedInto: [...(folder.mergedInto ?? []), mergedStepId] };
  });
  items.setItemsMeta({ names: newNames, folders: kept, parent: newParent });
}

export function moveVisibility(before: DocumentState, bodyMap: BodyMap): void {
  const moved = (ids: readonly string[]): readonly string[] => ids.flatMap((id) => bodyMap.get(id) ?? []);
  before.hideBodies(moved(before.hiddenBodyIds));
  const isolated = moved(before.isolatedBodyIds ?? []);
  if (isolated.length > 0) before.setIsolatedBodyIds(isolated);
}

/** No step is made of them any more, which would bring them all back into view. */
export function keepSketchesHidden(before: DocumentState, keptIds: readonly string[]): void {
  const consumed = consumedSketchIds(before.features, before.evaluation.sketches);
  for (const id of keptIds) {
    if (!isSketchShown(id, consumed, before.sketchVisibility)) before.setSketchVisible(id, false);
  }
}
