/*
 * Builds a `Recount` for pattern copies of a body by swapping ids in the `copies` of a name, while
 * its key stays as it is. The ids found only before, or only now, decide what is gone and what is
 * new.
 */
import type { LastingName, Recount } from "./recount.ts";

type Ids = readonly string[];

/** A body with its copies in a pattern, each by the ids of all the copies that led to it. */
export interface RecountedBodies {
  readonly source: Ids;
  readonly former: readonly Ids[];
  readonly present: readonly Ids[];
}

const isOnlyIn =
  (ids: ReadonlySet<string> | undefined, others: ReadonlySet<string> | undefined) =>
  ({ copies = [] }: LastingName): boolean =>
    copies.some((id) => ids?.has(id) && !others?.has(id));

export function recountedBodies({ source, former, present }: RecountedBodies): Recount {
  const [before, now] = [former, present].map((copies) => new Set(copies.flat()));
  const copiesIn = (copies: readonly Ids[], name: LastingName): readonly LastingName[] => {
    // Ids from outside the pattern survive the swap: with source [p], a name with copies [p, x]
    // becomes [p, q, x] for the copy [p, q].
    const others = (name.copies ?? []).filter((id) => !source.includes(id));
    return copies.map((ids) => ({ ...name, copies: [...others, ...ids].toSorted() }));
  };
  return {
    copiesBefore: (name) =>
      name.copies && source.every((id) => name.copies?.includes(id)) ? copiesIn(former, name) : undefined,
    copiesNow: (name) => copiesIn(present, name),
    isGone: isOnlyIn(before, now),
    isNew: isOnlyIn(now, before),
  };
}
