import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { isPattern, type PatternFeature } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import { isSplit, splitSourceOf, type SplitFeature } from "#foundation/model/feature-kinds/modeling/split.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

/**
 * Gathers the bodies of each new pattern in a folder of the Items panel, and puts the pieces of a split body beside it.
 * Steps that come with a project, or back by redo, are left alone: the user may have taken their bodies elsewhere.
 * Answers the function that ends it.
 */
export function installBodyFolders(store: DocumentStore): () => void {
  let last = store.getState();
  let seen = new Set(last.features.map(({ id }) => id));
  let waiting: readonly (PatternFeature | SplitFeature)[] = [];
  return store.subscribe(() => {
    const before = last;
    last = store.getState();
    const { features, evaluation, documentGeneration } = last;
    if (documentGeneration !== before.documentGeneration) {
      seen = new Set(features.map(({ id }) => id));
      waiting = [];
    } else if (features !== before.features) {
      const added = features.filter(({ id }) => !seen.has(id));
      for (const { id } of added) seen.add(id);
      waiting = [...waiting, ...added.filter((step) => isPattern(step) || isSplit(step))];
    }
    if (evaluation === before.evaluation) return;
    waiting = waiting.filter((step) => {
      const made = evaluation.bodies.filter(({ createdBy }) => createdBy === step.id);
      if (made.length === 0) return true;
      if (isSplit(step)) filePieces(step, made);
      else gatherBodies(step, made, evaluation.bodies);
      return false;
    });
  });
}

/** A part that moves is a folder: the whole of it is to go on moving. */
function filePieces(split: SplitFeature, pieces: readonly ResultBody[]): void {
  const items = itemsStore.getState();
  const places = pieces.flatMap(({ id }) => {
    const folderId = items.parent[bodyItemKey(splitSourceOf(split, id) ?? "")];
    return folderId === undefined ? [] : [[bodyItemKey(id), folderId]];
  });
  if (places.length > 0) items.followNewStep({ parent: { ...items.parent, ...Object.fromEntries(places) } });
}

/** The copies of several parts are parts of their own: gathered with them, all would be one and move no more. */
function gatherBodies(
  { id: featureId, name, bodyIds }: PatternFeature,
  made: readonly ResultBody[],
  bodies: readonly ResultBody[],
): void {
  const copies = made.map(({ id }) => bodyItemKey(id));
  const items = itemsStore.getState();
  if (items.folders.some((folder) => folder.featureId === featureId)) return;
  const sourceIds = bodyIds.filter((bodyId) => bodies.some(({ id }) => id === bodyId));
  const { ownerOf } = currentAssemblyScene().membership;
  const isOfSeveralParts = new Set(sourceIds.map((id) => ownerOf.get(id))).size > 1;
  const sources = isOfSeveralParts ? [] : sourceIds.map(bodyItemKey);
  const parentId = sources[0] && items.parent[sources[0]];
  items.createFolder({ name, keys: [...sources, ...copies], featureId, ...(parentId !== undefined && { parentId }) });
}
