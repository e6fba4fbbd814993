/*
 * Builds a `Recount` for a sketch pattern from two sets of named copies, one for the table before
 * and one for now. Names that the former pattern doesn't copy give undefined.
 */
import type { RecountedCopies } from "../../profiles/succession/recounted-patterns.ts";
import { entityMap, type Sketch } from "../../sketch/sketch.ts";
import { isNameCopied, isOfAny, type StepParts } from "../part-names.ts";

import { namedCopies } from "./named-copies.ts";
import type { Recount } from "./recount.ts";

/** `steps` is filled in as the steps on the sketch come by. */
export function recountedSketch(
  sketchId: string,
  previous: Sketch,
  edited: Sketch,
  { before, now }: RecountedCopies,
  steps: StepParts,
): Recount {
  const known = entityMap(previous);
  // Newness goes by entity id: what has an id that the previous sketch lacks counts as added.
  const added = new Set(edited.entities.flatMap(({ id }) => (known.has(id) ? [] : id)));
  const [former, present] = [namedCopies(sketchId, before, steps), namedCopies(sketchId, now, steps)];
  return {
    copiesBefore: (name) => (isNameCopied(name.key, steps, sketchId, before) ? former.copiesOf(name) : undefined),
    copiesNow: present.copiesOf,
    isNew: ({ key }) => isOfAny(key, steps, sketchId, added),
  };
}
