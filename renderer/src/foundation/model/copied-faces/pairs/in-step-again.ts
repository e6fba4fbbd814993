import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { asCopy, identityOf, type Entry } from "../entries.ts";
import { withEdges, type StepParts } from "../part-names.ts";
import type { LastingName } from "../recounts/recount.ts";

import type { PairedBodies } from "./paired-copies.ts";

type Ids = readonly string[];

/**
 * While only one of two patterns had its new count, such as 8 posts round a circle and still 4 bores, copies met others
 * than their own. Once both have it, an edge of each former pair is one of each pair again.
 */
export function inStepAgain(
  entries: readonly Entry[],
  { former, sides, areInStepAgain }: PairedBodies,
  steps: StepParts,
): readonly Entry[] {
  if (!areInStepAgain) return entries;
  const [one, other] = sides;
  const fewer = one.length < other.length ? one : other;
  const meetingIn = ({ name }: Entry): Ids => {
    const ids = new Set(name.copies);
    withCopies(name, steps, (copies) => {
      for (const id of copies) ids.add(id);
      return copies;
    });
    return [...ids].filter((id) => one.includes(id) || other.includes(id));
  };
  const alike = groupBy(entries, (entry) =>
    identityOf({ ...entry, name: withCopies(entry.name, steps, (copies) => copies.filter((id) => !isOf(sides, id))) }),
  );
  const renamed = new Map<Entry, Entry>();
  for (const group of alike.values()) {
    const copied = group.map((entry) => ({ entry, met: meetingIn(entry) })).filter(({ met }) => met.length > 0);
    const isWhole =
      copied.length === group.length - 1 &&
      copied.length === fewer.length &&
      copied.every(({ met }) => met.length === 2) &&
      fewer.every((id) => copied.some(({ met }) => met.includes(id)));
    if (!isWhole) continue;
    for (const { entry, met } of copied) {
      const pair = former.find((ids) => met.some((id) => fewer.includes(id) && ids.includes(id)));
      if (!pair || met.every((id) => pair.includes(id))) continue;
      const inPair = (id: string): string => {
        const side = sides.find((ids) => ids.includes(id));
        return side?.find((each) => pair.includes(each)) ?? id;
      };
      const name = withCopies(entry.name, steps, (copies) => copies.map(inPair).toSorted());
      renamed.set(entry, asCopy({ ...entry, name }, entries.indexOf(entry) + 1));
    }
  }
  return renamed.size > 0 ? entries.map((entry) => renamed.get(entry) ?? entry) : entries;
}

const isOf = (sides: readonly Ids[], id: string): boolean => sides.some((ids) => ids.includes(id));

/** The name with other copies, also in the names of rounded edges within it. */
function withCopies(name: LastingName, steps: StepParts, change: (copies: Ids) => Ids): LastingName {
  const changed = (edge: LastingName): LastingName => (edge.copies ? { ...edge, copies: change(edge.copies) } : edge);
  return changed({ ...name, key: withEdges(name.key, steps, changed) ?? name.key });
}
