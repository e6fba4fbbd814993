import { withEdges, type StepParts } from "../part-names.ts";

import type { LastingName, Recount } from "./recount.ts";

type Ids = readonly string[];

/** What a body or piece was copied from in the end, and the ids of all the copies that led to it. */
export interface BodyOrigin {
  readonly source: string;
  readonly copies: Ids;
}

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

export function recountedBodies({ source, former, present }: RecountedBodies, steps: StepParts): Recount {
  const [before, now] = [former, present].map((copies) => new Set(copies.flat()));
  const isCopied = ({ copies }: LastingName): boolean =>
    copies !== undefined && source.every((id) => copies.includes(id));
  const copyOf = (name: LastingName, ids: Ids): LastingName => {
    const others = (name.copies ?? []).filter((id) => !source.includes(id));
    return isCopied(name) ? { ...name, copies: [...others, ...ids].toSorted() } : name;
  };
  const copiesIn = (copies: readonly Ids[], name: LastingName): readonly LastingName[] =>
    copies.map((ids) => {
      const key = withEdges(name.key, steps, (edge) => copyOf(edge, ids)) ?? name.key;
      return copyOf({ ...name, key }, ids);
    });
  const isWithin = (name: LastingName, isMeant: (edge: LastingName) => boolean): boolean =>
    isMeant(name) || withEdges(name.key, steps, (edge) => (isMeant(edge) ? undefined : edge)) === undefined;
  return {
    copiesBefore: (name) => (isWithin(name, isCopied) ? copiesIn(former, name) : undefined),
    copiesNow: (name) => copiesIn(present, name),
    isGone: (name) => isWithin(name, isOnlyIn(before, now)),
    isNew: (name) => isWithin(name, isOnlyIn(now, before)),
  };
}
