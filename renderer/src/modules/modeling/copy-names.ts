import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { ItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

type Names = ItemsMeta["names"];

/**
 * Calls each new copy, mirror image or piece of a renamed body by the name that the user gave that one: the kernel knows
 * only its first. Bodies that come with a project keep theirs.
 */
export function installCopyNames(store: DocumentStore): void {
  let known: ReadonlySet<string> | null = null;
  store.subscribe(({ evaluation, features, documentGeneration }, before) => {
    if (documentGeneration !== before.documentGeneration) known = null;
    else if (evaluation !== before.evaluation) {
      const { bodies } = evaluation;
      const met = known ?? new Set(bodies.map(({ id }) => id));
      const fresh = bodies.filter(({ id }) => !met.has(id));
      known = new Set([...met, ...fresh.map(({ id }) => id)]);
      const items = itemsStore.getState();
      const names = fresh.reduce((given, copy) => withNameOfCopy(given, copy, bodies, features), items.names);
      if (names !== items.names) items.followNewStep({ names });
    }
  });
}

function withNameOfCopy(
  names: Names,
  { id, name, createdBy }: ResultBody,
  bodies: readonly ResultBody[],
  features: readonly FeatureRecord[],
): Names {
  const step = features.find((each) => each.id === createdBy) ?? {};
  const isListed = (bodyId: string): boolean => Object.values(step).flat().includes(bodyId);
  const original = bodies.find((body) => body.id in names && name.startsWith(`${body.name} (`) && isListed(body.id));
  if (!original || id in names) return names;
  return { ...names, [id]: `${names[original.id]}${name.slice(original.name.length)}` };
}
