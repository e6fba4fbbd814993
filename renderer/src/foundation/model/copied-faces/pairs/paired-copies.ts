import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import { copyNumber } from "../../feature-kinds/modeling/copies/copy-numbers.ts";
import { isPattern, patternCopyId, patternPlaces, type PatternFeature } from "../../feature-kinds/modeling/pattern.ts";
import { isReference } from "../entries.ts";
import type { BodyOrigin, RecountedBodies } from "../recounts/recounted-bodies.ts";

type Ids = readonly string[];

/** The copies of one body in a pattern, by their places there. */
interface PlacedCopies {
  readonly patternBefore: PatternFeature["pattern"];
  readonly pattern: PatternFeature["pattern"];
  readonly source: Ids;
  readonly former: ReadonlyMap<string, Ids>;
  readonly present: ReadonlyMap<string, Ids>;
}

/** Bodies that are copied side by side; each copy of them has the ids of both. */
export interface PairedBodies extends RecountedBodies {
  /** The former copies of one, and those of the other. */
  readonly sides: readonly [Ids, Ids];
  /** Whether they are copied to the same places now, but were not before. */
  readonly areInStepAgain: boolean;
}

/**
 * Bodies that are copied side by side and meet in an edge, such as posts and their bores: the copies of that edge are
 * between copies in the same place.
 */
export function pairedCopies(
  edited: readonly FeatureRecord[],
  before: ReadonlyMap<string, FeatureRecord>,
  originOf: (bodyId: string) => BodyOrigin,
): readonly PairedBodies[] {
  const meeting = edited.flatMap(({ edges }) =>
    Array.isArray(edges) ? edges.filter(isReference).map(({ signature }) => signature.copies ?? []) : [],
  );
  if (!meeting.some(({ length }) => length > 1)) return [];

  const rowOf = new Map<string, PlacedCopies>();
  for (const step of edited) {
    const previous = before.get(step.id);
    if (!isPattern(step) || !isPattern(previous)) continue;
    for (const bodyId of step.bodyIds.filter((id) => previous.bodyIds.includes(id))) {
      const idsIn = (pattern: PatternFeature): ReadonlyMap<string, Ids> => {
        const number = copyNumber(pattern, bodyId, pattern.bodyIds.indexOf(bodyId));
        const places = patternPlaces(pattern.pattern);
        return new Map(places.map((at) => [at.join(), originOf(patternCopyId(step.id, number, at)).copies]));
      };
      const [former, present] = [idsIn(previous), idsIn(step)];
      const patterns = { patternBefore: previous.pattern, pattern: step.pattern };
      const row = { ...patterns, source: originOf(bodyId).copies, former, present };
      for (const id of ownIds(row)) rowOf.set(id, row);
    }
  }

  const pairs = new Map<PlacedCopies, Set<PlacedCopies>>();
  for (const copies of meeting) {
    const [one, other, another] = new Set(copies.flatMap((id) => rowOf.get(id) ?? []));
    if (!one || !other || another || pairs.get(other)?.has(one)) continue;
    if (isCopiedOn(one, other) || isCopiedOn(other, one)) continue;
    pairs.set(one, (pairs.get(one) ?? new Set()).add(other));
  }
  return [...pairs].flatMap(([one, others]) => [...others].flatMap((other) => pairOf(one, other)));
}

/** Whether the other pattern copies a copy that this one made: an edge of it is no edge between two bodies. */
const isCopiedOn = (one: PlacedCopies, other: PlacedCopies): boolean =>
  ownIds(one).some((id) => other.source.includes(id));

function pairOf(one: PlacedCopies, other: PlacedCopies): readonly PairedBodies[] {
  const together = (time: "former" | "present"): readonly Ids[] =>
    [...one[time]].flatMap(([place, ids]) => {
      const others = other[time].get(place);
      return others ? [union(ids, others)] : [];
    });
  const [former, present] = [together("former"), together("present")];
  // With such counts a pattern fails, and says so.
  if (former.length === 0 || present.length === 0) return [];
  const source = union(one.source, other.source);
  const areInStepAgain =
    sameContent(one.pattern, other.pattern) && !sameContent(one.patternBefore, other.patternBefore);
  return [{ source, former, present, sides: [ownIds(one), ownIds(other)], areInStepAgain }];
}

const ownIds = ({ former }: PlacedCopies): Ids => [...former.values()].flatMap((ids) => ids.at(-1) ?? []);

const union = (one: Ids, other: Ids): Ids => [...new Set([...one, ...other])];
