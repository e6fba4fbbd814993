/*
 * Finds the region keys that a step should take on after an edit, because it already covered all
 * that a pattern had made before. Patterns are compared region by region, then by solid regions
 * and gaps as two groups. What this yields counts as named before copies of copies and mirror
 * images are looked at, so the two passes can't change places. The result can repeat keys that
 * were passed in.
 */
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SketchPattern } from "../../sketch/sketch.ts";
import { regionKeyEntities, regionKeyWith } from "../region-keys.ts";

import { copiedParts } from "./copied-parts.ts";
import { recountedCopies, repeatedCopies } from "./recounted-patterns.ts";
import type { Drawing, RegionChanges } from "./region-changes.ts";
import { sourcesOfCopies } from "./sources-of-copies.ts";

type Keys = readonly string[];

/** A step on a region and all its copies in a pattern is one on all the copies that a higher count makes. */
export function newInstances(keys: Keys, { before, after }: RegionChanges): Keys {
  const named = new Set<string | undefined>(keys);
  const ofEach = (after.sketch.patterns ?? []).flatMap((pattern) => {
    const former = before.sketch.patterns?.find(({ id }) => id === pattern.id);
    if (!former) return [];
    const present = copiesByOriginal(after, pattern);
    const followed = [...copiesByOriginal(before, former)].flatMap(([original, copied]) =>
      [original, ...copied].every((key) => named.has(key)) ? (present.get(original) ?? []) : [],
    );
    // The groups are a fallback, for when no single region led to copies and the pattern has more
    // created entities than before.
    if (followed.length > 0 || former.created.length >= pattern.created.length) return followed;
    const sources = new Set(former.sources);
    if (!keys.some((key) => before.regions.has(key) && isMadeOf(key, sources))) return [];
    // What lies in the gap of a copied ring is picked for itself.
    return [true, false].flatMap((isSolid) => {
      // An empty group has to be refused here, since every() holds for an empty list and would let
      // in all copies of that group.
      const copies = copiesIn(before, former, isSolid);
      return copies.length > 0 && copies.every((key) => named.has(key)) ? copiesIn(after, pattern, isSolid) : [];
    });
  });
  for (const key of ofEach) named.add(key);
  const recounted = recountedCopies(before.sketch, after.sketch, copiedParts);
  const ofRepeated = repeatedCopies(recounted, before.sketch, after.sketch, copiedParts).flatMap((copies) =>
    [...copies.before].flatMap(([original, copied]) => {
      const isMeant = [original, ...copied].every((key) => named.has(key));
      return isMeant ? (copies.now.get(original) ?? []).filter((key) => key !== undefined) : [];
    }),
  );
  return [...ofEach, ...ofRepeated];
}

/** The regions that are whole copies of one, by its key. */
function copiesByOriginal({ sketch, regions }: Drawing, pattern: SketchPattern): ReadonlyMap<string, Keys> {
  const sources = sourcesOfCopies(sketch, pattern);
  // Puts its source in place of each curve: where c3 and c4 are copies of c1 and c2, the region of
  // c3 and c4 is grouped under the key that c1 and c2 give.
  const originalOf = (key: string): string => {
    const originals = regionKeyEntities(key).map((id) => sources.get(id) ?? id);
    return regionKeyWith(originals, key);
  };
  const isCopy = (key: string): boolean => regionKeyEntities(key).every((id) => sources.has(id));
  return groupBy([...regions.keys()].filter(isCopy), originalOf);
}

function copiesIn({ regions, solid }: Drawing, pattern: SketchPattern, isSolid: boolean): Keys {
  const created = new Set(pattern.created);
  // A region that has even one curve from outside the copies, such as a source, is in neither
  // group.
  return [...regions.values()].flatMap((region) =>
    solid.has(region) === isSolid && isMadeOf(region.key, created) ? [region.key] : [],
  );
}

const isMadeOf = (key: string, entities: ReadonlySet<string>): boolean =>
  regionKeyEntities(key).every((id) => entities.has(id));
