import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { findReference, type ReferenceSearch, type Resolution } from "./find-reference.ts";

export interface FoundTogether {
  /** One for each search. */
  readonly resolutions: readonly Resolution[];
  /** For each search with how many others it means all pieces of an edge, itself included. */
  readonly pieces: readonly (number | undefined)[];
  /** Those that there are more of now. */
  readonly further: readonly number[];
}

/**
 * Finds what each reference of a step means. Where there are as many of them as there are candidates, they mean all of
 * these, even if none can be told from the others: a groove has the same two faces at both its edges. And they go on
 * meaning all of them when there are more or fewer: a rim is in as many pieces as it has notches.
 */
export function findTogether(searches: readonly ReferenceSearch[], refs: readonly EdgeRef[]): FoundTogether {
  const resolutions = searches.map(findReference);
  const further: number[] = [];
  const alternatives = searches.map(({ allPieces, candidates }) => allPieces?.() ?? candidates);
  // One that others could be taken for later, by the counter in its key, is known to have been alone.
  const pieces = searches.map(({ key }, place): number | undefined =>
    key.includes("#") && alternatives[place]?.length === 1 ? 1 : undefined,
  );
  const groups = groupBy(searches.keys(), (place) => alternatives[place]?.join());
  for (const places of groups.values()) {
    const all = alternatives[places[0] ?? -1] ?? [];
    const recorded = places.flatMap((place) => refs[place] ?? []);
    // The same edge may be listed twice.
    if (new Set(recorded.map(({ key, signature }) => `${key} ${signature.midpoint.join()}`)).size < places.length)
      continue;
    const wereAll = recorded.every(({ signature }) => signature.pieces === places.length);
    if (places.length < 2 || all.length === 0 || (places.length !== all.length && !wereAll)) continue;
    const left = new Set(all);
    const unclear = places.filter((place) => {
      const found = resolutions[place];
      return !found?.ok || !left.delete(found.index);
    });
    for (const place of unclear) {
      const index = nearest(left.size > 0 ? [...left] : all, searches[place]);
      left.delete(index);
      resolutions[place] = { ok: true, index, rebound: false };
    }
    const inCopy = places.map((place) => copiesOfFound(searches[place], resolutions[place]));
    for (const [rank, place] of places.entries()) {
      const found = resolutions[place];
      // No warning that several bear its name: the others are meant, too.
      if (found?.ok) resolutions[place] = { ok: true, index: found.index, rebound: false };
      // From now on those of each copy are looked for by themselves.
      pieces[place] = inCopy.filter((copies) => copies === inCopy[rank]).length;
    }
    further.push(...left);
  }
  return { resolutions, pieces, further };
}

const copiesOfFound = (search: ReferenceSearch | undefined, found: Resolution | undefined): string | undefined =>
  found?.ok ? search?.copiesOf?.(found.index).join(" ") : undefined;

function nearest(candidates: readonly number[], search: ReferenceSearch | undefined): number {
  const distances = candidates.map((index) => search?.distanceOf(index) ?? 0);
  return candidates[distances.indexOf(Math.min(...distances))] ?? -1;
}
