import type { SketchPattern } from "../../sketch/sketch.ts";
import { regionKeyEntities } from "../region-keys.ts";

import type { Drawing, RegionChanges } from "./region-changes.ts";

type Keys = readonly string[];

/** A step on a region and all its copies in a pattern is one on all the copies that a higher count makes. */
export function newInstances(keys: Keys, { before, after }: RegionChanges): Keys {
  const named = new Set(keys);
  return (after.sketch.patterns ?? []).flatMap((pattern) => {
    const former = before.sketch.patterns?.find(({ id }) => id === pattern.id);
    if (!former || former.created.length >= pattern.created.length) return [];
    const sources = new Set(former.sources);
    if (!keys.some((key) => before.regions.has(key) && isMadeOf(key, sources))) return [];
    // What lies in the gap of a copied ring is picked for itself.
    return [true, false].flatMap((isSolid) => {
      const copies = copiesIn(before, former, isSolid);
      return copies.length > 0 && copies.every((key) => named.has(key)) ? copiesIn(after, pattern, isSolid) : [];
    });
  });
}

function copiesIn({ regions, solid }: Drawing, pattern: SketchPattern, isSolid: boolean): Keys {
  const created = new Set(pattern.created);
  return [...regions.values()].flatMap((region) =>
    solid.has(region) === isSolid && isMadeOf(region.key, created) ? [region.key] : [],
  );
}

const isMadeOf = (key: string, entities: ReadonlySet<string>): boolean =>
  regionKeyEntities(key).every((id) => entities.has(id));
