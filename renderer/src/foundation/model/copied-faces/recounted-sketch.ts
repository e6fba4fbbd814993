/*
 * Builds a `Recount` for a sketch pattern by rewriting the key and neighbours of a name once per
 * copy, from the tables before and now. The returned functions read `steps` when they are called,
 * so what it holds at that moment counts.
 */
import type { CopiedParts } from "../profiles/succession/copied-parts.ts";
import type { RecountedCopies } from "../profiles/succession/recounted-patterns.ts";
import { entityMap, type Sketch } from "../sketch/sketch.ts";

import { isNameCopied, isOfAny, nameInCopy, type StepParts } from "./part-names.ts";
import type { LastingName, Recount } from "./recount.ts";

/** `steps` is filled in as the steps on the sketch come by. */
export function recountedSketch(
  sketchId: string,
  previous: Sketch,
  edited: Sketch,
  { before, now }: RecountedCopies,
  steps: StepParts,
): Recount {
  const known = entityMap(previous);
  const added = new Set(edited.entities.flatMap(({ id }) => (known.has(id) ? [] : id)));
  const copiesIn = (copies: CopiedParts, name: LastingName): readonly LastingName[] => {
    const found: LastingName[] = [];
    // The leading 0 keeps the count finite when there are no copies, as the maximum of nothing is
    // -Infinity.
    const count = Math.max(0, ...[...copies.values()].map(({ length }) => length));
    for (let place = 0; place < count; place += 1) {
      const inCopy = (key: string): string | undefined => nameInCopy(key, steps, sketchId, copies, place);
      const key = inCopy(name.key);
      const neighbours = name.neighbours?.map((each) => inCopy(each) ?? each);
      // A copy in which the key has no name is skipped, so the result can be shorter than `count`;
      // a neighbour without one keeps its old key.
      if (key !== undefined) found.push({ ...name, key, neighbours });
    }
    return found;
  };
  return {
    copiesBefore: (name) => (isNameCopied(name.key, steps, sketchId, before) ? copiesIn(before, name) : undefined),
    copiesNow: (name) => copiesIn(now, name),
    // What is gone has no number any more.
    isGone: () => false,
    isNew: ({ key }) => isOfAny(key, steps, sketchId, added),
  };
}
