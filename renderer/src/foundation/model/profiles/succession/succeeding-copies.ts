import type { Sketch } from "../../sketch/sketch.ts";

import { copiedEntities } from "./copied-parts.ts";
import { recountedCopies, repeatedCopies } from "./recounted-patterns.ts";

type Ids = readonly string[];

/** A point or curve with its copies in a pattern, before and after an edit. */
interface ChangedCopies {
  readonly source: string;
  readonly former: Ids;
  readonly present: Ids;
}

/**
 * Tells which points or curves a step names after an edit of its sketch. A step on one and all its copies in a pattern
 * is one on all the copies that another count makes. One on some of them waits for those that are gone.
 */
export function succeedingCopies(previous: Sketch, edited: Sketch): (ids: Ids) => Ids {
  const recounted = recountedCopies(previous, edited, copiedEntities);
  const repeated = repeatedCopies(recounted, previous, edited, copiedEntities);
  const changes = [...recounted, ...repeated].flatMap(({ before, now }) =>
    [...before].map(([source, former]) => ({ source, former: idsOf(former), present: idsOf(now.get(source)) })),
  );
  return (ids) => changes.reduce(withPresentCopies, ids);
}

const idsOf = (copies: readonly (string | undefined)[] = []): Ids => copies.filter((id) => id !== undefined);

function withPresentCopies(ids: Ids, { source, former, present }: ChangedCopies): Ids {
  if (![source, ...former].every((id) => ids.includes(id))) return ids;
  const kept = ids.filter((id) => !former.includes(id) || present.includes(id));
  const added = present.filter((id) => !ids.includes(id));
  return kept.length === ids.length && added.length === 0 ? ids : [...kept, ...added];
}
