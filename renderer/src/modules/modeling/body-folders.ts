import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { PatternFeature } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

const isPattern = (step: FeatureRecord): step is PatternFeature => step.kind === "pattern";

/**
 * Gathers the bodies of each new pattern in a folder of the Items panel. Steps that come with a project, or back by
 * redo, get none: the user may have taken theirs apart. Answers the function that ends it.
 */
export function installBodyFolders(store: DocumentStore): () => void {
  let last = store.getState();
  let seen = new Set(last.features.map(({ id }) => id));
  let waiting: readonly PatternFeature[] = [];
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
      waiting = [...waiting, ...added.filter(isPattern)];
    }
    if (evaluation !== before.evaluation) waiting = waiting.filter((step) => !gatherBodies(step, evaluation.bodies));
  });
}

/** False while the step has made no bodies. */
function gatherBodies({ id: featureId, name, bodyIds }: PatternFeature, bodies: readonly ResultBody[]): boolean {
  const copies = bodies.filter(({ createdBy }) => createdBy === featureId).map(({ id }) => bodyItemKey(id));
  if (copies.length === 0) return false;
  const items = itemsStore.getState();
  if (items.folders.some((folder) => folder.featureId === featureId)) return true;
  const sources = bodyIds.filter((bodyId) => bodies.some(({ id }) => id === bodyId)).map(bodyItemKey);
  const parentId = sources[0] && items.parent[sources[0]];
  items.createFolder({ name, keys: [...sources, ...copies], featureId, ...(parentId !== undefined && { parentId }) });
  return true;
}
