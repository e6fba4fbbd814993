import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import { featureBodyId, type FeatureRecord } from "../document/project-document.ts";
import { instanceSourceBodyIds, isComponentInstance } from "../feature-kinds/assembly/component-instance.ts";
import { bodyItemKey, folderItemKey } from "../items/item-keys.ts";
import { foldersAround, type ItemsMeta } from "../items/items-meta.ts";

import type { Assembly } from "./assembly-document.ts";
import { componentKey, componentRefKey } from "./component-ref.ts";

/** Which part each body belongs to; parts are named by their keys. */
export interface ComponentBodies {
  /** Every component has an entry, a placed copy only when it has bodies. */
  readonly bodies: ReadonlyMap<string, readonly string[]>;
  readonly ownerOf: ReadonlyMap<string, string>;
  /** By component the one that carries it, since its folder lies within the other's. */
  readonly carriedBy: ReadonlyMap<string, string>;
}

interface CreatedBody {
  readonly id: string;
  readonly createdBy: string;
}

/** A body belongs to the copy that made it, or else to the component of the nearest folder around it. */
export function bodiesByComponentRef(
  { components }: Pick<Assembly, "components">,
  items: Pick<ItemsMeta, "parent">,
  bodies: readonly CreatedBody[],
  features: readonly FeatureRecord[] = [],
): ComponentBodies {
  const keyByFolder = new Map(components.map((component) => [component.folderId, componentKey(component.id)]));
  const ownerOfItem = (itemKey: string): string | undefined => {
    for (const folderId of foldersAround(itemKey, items)) {
      const owner = keyByFolder.get(folderId);
      if (owner !== undefined) return owner;
    }
    return undefined;
  };

  const bodiesPerCopy = new Map(
    features
      .filter((feature) => isComponentInstance(feature))
      .filter(({ suppressed }) => !suppressed)
      .map((feature) => [feature.id, Math.max(1, instanceSourceBodyIds(feature).length)]),
  );
  const copyOf = ({ id, createdBy: featureId }: CreatedBody): string | undefined => {
    const perCopy = bodiesPerCopy.get(featureId);
    const prefix = `${featureBodyId(featureId)}:`;
    const number = id.startsWith(prefix) ? id.slice(prefix.length) : "";
    if (perCopy === undefined || !/^\d+$/u.test(number)) return undefined;
    return componentRefKey({ kind: "instance", featureId, index: Math.floor(Number(number) / perCopy) });
  };

  const ownerOf = new Map<string, string>();
  const owned = new Map<string, string[]>(components.map((component) => [componentKey(component.id), []]));
  for (const body of bodies) {
    const owner = copyOf(body) ?? ownerOfItem(bodyItemKey(body.id));
    if (owner === undefined) continue;
    ownerOf.set(body.id, owner);
    addToList(owned, owner, body.id);
  }

  const carriedBy = new Map<string, string>();
  for (const component of components) {
    const key = componentKey(component.id);
    const carrier = ownerOfItem(folderItemKey(component.folderId));
    if (carrier !== undefined && carrier !== key) carriedBy.set(key, carrier);
  }
  return { bodies: owned, ownerOf, carriedBy };
}

/** The records of each part's bodies, by its key. */
export function bodiesByPart<Body extends { readonly id: string }>(
  membership: ComponentBodies,
  bodies: readonly Body[],
): ReadonlyMap<string, readonly Body[]> {
  const byId = new Map(bodies.map((body) => [body.id, body]));
  return new Map([...membership.bodies].map(([key, ids]) => [key, ids.flatMap((id) => byId.get(id) ?? [])]));
}
