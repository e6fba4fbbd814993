/*
 * Puts names back in order once two sketch patterns have the same steps again after being out of
 * step. One function renames entries that join copies from different places, the other gives a
 * step back the edges it had recorded. Both look up places in the copies from before the edit, and
 * both return their input unchanged when nothing applies.
 */
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import { asCopy, entryOf, identityOf, isReference, type Entry } from "../entries.ts";
import type { StepParts } from "../part-names.ts";
import { namedCopies } from "../recounts/named-copies.ts";
import type { LastingName } from "../recounts/recount.ts";

import type { SketchPair } from "./paired-sketches.ts";

/** Like `inStepAgain`, for posts and bores that are patterns in sketches. */
export function sketchesInStepAgain(
  entries: readonly Entry[],
  { sides, areInStepAgain }: SketchPair,
  steps: StepParts,
): readonly Entry[] {
  if (!areInStepAgain) return entries;
  const rows = sides.map((side) => namedCopies(side.sketchId, side.before, steps));
  // On equal counts the first side is taken.
  const fewer = rows.reduce((one, other) => (other.count < one.count ? other : one));
  const sourceOf = (name: LastingName): LastingName => rows.reduce((source, row) => row.sourceOf(source), name);
  // Tracing each name back through both rows gathers an original edge and its copies under one
  // identity.
  const alike = groupBy(entries, (entry) => identityOf({ ...entry, name: sourceOf(entry.name) }));
  const renamed = new Map<Entry, Entry>();
  for (const group of alike.values()) {
    const met = group.map((entry) => ({ entry, places: rows.map((row) => row.placeOf(entry.name)) }));
    const copied = met.filter(({ places }) => places.every((place) => place !== undefined));
    const reached = new Set(copied.map(({ entry }) => fewer.placeOf(entry.name)));
    // Each place of the shorter row must be taken exactly once: with 4 copies there, four entries
    // at four different places.
    const isOnAll = copied.length === fewer.count && reached.size === fewer.count;
    // Exactly one entry may be left over, the one that is not a copy on both sides.
    if (!isOnAll || group.length !== copied.length + 1) continue;
    for (const { entry, places } of copied) {
      const place = fewer.placeOf(entry.name);
      // An entry at places 2 and 1, where 1 is in the shorter row, moves to place 1 in both; one
      // at 1 and 1 stays as it is.
      if (place === undefined || places.every((each) => each === place)) continue;
      // Starts from the source name, so that no trace of the old, unequal places is left in it.
      const name = rows.reduce((source, row) => row.copyOf(source, place) ?? source, sourceOf(entry.name));
      renamed.set(entry, asCopy({ ...entry, name }, entries.indexOf(entry) + 1));
    }
  }
  return renamed.size > 0 ? entries.map((entry) => renamed.get(entry) ?? entry) : entries;
}

/** The step on its own edges again, where it was found on those of other copies while the patterns were out of step. */
export function withEdgesInStep(
  step: FeatureRecord,
  former: FeatureRecord,
  pairs: readonly SketchPair[],
  steps: StepParts,
): FeatureRecord {
  const [edges, recorded] = [step["edges"], former["edges"]];
  // The extra brackets keep the two rows of a pair together, as flatMap removes one level.
  const rows = pairs.flatMap(({ sides, areInStepAgain }) =>
    areInStepAgain ? [sides.map((side) => namedCopies(side.sketchId, side.before, steps))] : [],
  );
  if (rows.length === 0 || !Array.isArray(edges) || !Array.isArray(recorded)) return step;
  // Edges are matched by their position in the list, which holds only while both lists are equally
  // long.
  if (edges.length !== recorded.length || edges.every((edge, place) => edge === recorded[place])) return step;
  const isInStep = (edge: unknown): boolean => {
    const name = isReference(edge) ? entryOf(edge, steps)?.name : undefined;
    return rows.some((row) => {
      // A recorded edge that is no reference, or is not a copy on the first side, has no place and
      // so does not count as in step.
      const [place, other] = row.map((side) => name && side.placeOf(name));
      return place !== undefined && place === other;
    });
  };
  // Only positions whose recorded edge joins equal places are restored; the others keep the edge
  // they have now.
  return { ...step, edges: edges.map((edge: unknown, place) => (isInStep(recorded[place]) ? recorded[place] : edge)) };
}
