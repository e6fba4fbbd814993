/*
 * Finds pairs of sketch patterns whose shapes meet in an edge that a step refers to, and works out
 * which copies of that edge belong together. Sketches are first joined to the steps that use them;
 * the step ids inside an edge key then lead to one or two sketches, whose patterns are paired.
 * Each pair gives a recount, which renames an edge on both sides at the same place, and a record
 * of whether the edit brought the patterns into step.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import { copiedParts, type CopiedParts } from "../../profiles/succession/copied-parts.ts";
import { countsOf, recountedPatterns, type RecountedPattern } from "../../profiles/succession/recounted-patterns.ts";
import { isSketchFeature } from "../../sketch/is-sketch-feature.ts";
import type { SketchFeature, SketchPattern } from "../../sketch/sketch.ts";
import { isReference } from "../entries.ts";
import { isNameCopied, nameInCopy, partsByNumber, type StepParts } from "../part-names.ts";
import type { LastingName, Recount } from "../recounts/recount.ts";

export interface EditedSketch {
  readonly former: SketchFeature;
  readonly present: SketchFeature;
}

/** Two patterns whose copies meet. */
export interface SketchPair {
  /**
   * Copies from both patterns, in an order that callers may rely on only for telling one side from
   * the other; both entries can belong to the same sketch.
   */
  readonly sides: readonly SketchCopies[];
  /** Whether they have the same count now, but had not before. */
  readonly areInStepAgain: boolean;
}

interface PairedSketches {
  readonly sketchIds: ReadonlySet<string>;
  readonly recounts: readonly Recount[];
  readonly pairs: readonly SketchPair[];
}

/**
 * Two patterns, in one sketch or in two, whose shapes meet in edges, such as posts and their bores: the copies of such an
 * edge are between copies with the same number. Only where the edit gives one of the patterns another count.
 */
export function pairedSketches(
  edited: readonly FeatureRecord[],
  before: ReadonlyMap<string, FeatureRecord>,
  steps: StepParts,
): PairedSketches {
  // A sketch counts only if it has patterns now and was a sketch before the edit too, since both
  // states are compared below.
  const sketches = edited.flatMap((present): readonly EditedSketch[] => {
    const former = before.get(present.id);
    const isPatterned = isSketchFeature(present) && (present.patterns ?? []).length > 0;
    return isPatterned && former && isSketchFeature(former) ? [{ former, present }] : [];
  });
  const sketchIds = new Set<string>();
  const recounts: Recount[] = [];
  const pairs: SketchPair[] = [];
  if (!sketches.some(isRecounted)) return { sketchIds, recounts, pairs };

  // Maps the id of a step to the sketch it makes its shape from; a step that fits several sketches
  // gets the first.
  const sketchOf = new Map(
    edited.flatMap((step) => {
      const sketch = sketches.find(({ present }) => partsByNumber(step, present) !== undefined);
      return sketch ? [[step.id, sketch] as const] : [];
    }),
  );
  const known = new Set<string>();
  for (const { key } of edited.flatMap(({ edges }) => (Array.isArray(edges) ? edges.filter(isReference) : []))) {
    // Tokens that are no step id, such as roles and numbers, find nothing here, and two faces from
    // one sketch collapse into one member of the set.
    const meeting = new Set(key.split(/[:|]/u).flatMap((token) => sketchOf.get(token) ?? []));
    // A key that leads to one sketch pairs it with itself, so that two patterns within it can
    // meet. A key that leads to three or more is passed over.
    const [one, other = one, another] = meeting;
    if (!one || !other || another || !(isRecounted(one) || isRecounted(other))) continue;
    // Sorted, so that the same two sketches met in the other order count as known and give no
    // second set of recounts.
    const pair = [one.present.id, other.present.id].toSorted().join(" ");
    if (known.has(pair)) continue;
    known.add(pair);
    for (const { present } of meeting) sketchIds.add(present.id);
    for (const [pattern, beside] of one === other ? patternsBeside(one) : patternsMeeting(one, other)) {
      // Place numbers run along the second direction first, so with different second counts the
      // same number would mean different spots in the two grids.
      if (rowsOf(pattern.present) !== rowsOf(beside.present)) continue;
      const sides = [copiesIn(one, pattern), copiesIn(other, beside)];
      recounts.push(recountTogether(sides, steps));
      const areInStep = (time: "former" | "present"): boolean =>
        sameContent(stepsOf(pattern[time]), stepsOf(beside[time]));
      pairs.push({ sides, areInStepAgain: areInStep("present") && !areInStep("former") });
    }
  }
  return { sketchIds, recounts, pairs };
}

const isRecounted = ({ former, present }: EditedSketch): boolean =>
  former !== present && recountedPatterns(former, present).length > 0;

const patternsOf = ({ former, present }: EditedSketch): readonly RecountedPattern[] =>
  (present.patterns ?? []).flatMap((pattern) => {
    // Patterns are matched by id; one that is new with this edit has no former count to compare
    // and drops out.
    const previous = former.patterns?.find(({ id }) => id === pattern.id);
    return previous ? [{ former: previous, present: pattern }] : [];
  });

type PatternPair = readonly [RecountedPattern, RecountedPattern];

const patternsMeeting = (one: EditedSketch, other: EditedSketch): readonly PatternPair[] =>
  patternsOf(one).flatMap((pattern) => patternsOf(other).map((beside) => [pattern, beside] as const));

/**
 * Looks one way only, at whether the second pattern's sources include sources or products of the
 * first, so callers must ask both ways round.
 */
const isApart = ({ present }: RecountedPattern, { present: { sources } }: RecountedPattern): boolean =>
  !sources.some((id) => present.sources.includes(id) || present.created.includes(id));

/** Those of one sketch, unless one of them goes on copying what the other does. */
function patternsBeside(sketch: EditedSketch): readonly PatternPair[] {
  const patterns = patternsOf(sketch);
  return patterns.flatMap((pattern, place) =>
    patterns
      .slice(place + 1)
      .flatMap((beside) => (isApart(pattern, beside) && isApart(beside, pattern) ? [[pattern, beside] as const] : [])),
  );
}

/** Copies are counted along the second direction first. */
const rowsOf = (pattern: SketchPattern): number => (pattern.kind === "linear" ? (pattern.count2 ?? 1) : 1);

/**
 * Equal lists mean that copies with the same number sit at matching steps. The angle matters for
 * circular patterns alone; for others the last item is false on both sides.
 */
const stepsOf = (pattern: SketchPattern): readonly unknown[] => [
  pattern.kind,
  ...countsOf(pattern),
  pattern.kind === "circular" && pattern.angle,
];

/**
 * Both maps lead from a part of the sketch to its copies, listed by place.
 */
export interface SketchCopies {
  readonly sketchId: string;
  readonly before: CopiedParts;
  readonly now: CopiedParts;
}

const copiesIn = ({ former, present }: EditedSketch, pattern: RecountedPattern): SketchCopies => ({
  sketchId: present.id,
  before: copiedParts(former, pattern.former),
  now: copiedParts(present, pattern.present),
});

function recountTogether(sides: readonly SketchCopies[], steps: StepParts): Recount {
  const copiesAt = (time: "before" | "now", name: LastingName): readonly LastingName[] => {
    // The side with fewer copies sets the limit: with 8 on one and 4 on the other, only places 0
    // to 3 are tried. A side without copies gives 0, and so no names.
    const counts = sides.map((side) => Math.max(0, ...[...side[time].values()].map(({ length }) => length)));
    return Array.from({ length: Math.min(...counts) }, (_, place) => place).flatMap((place) => {
      // Each side renames its own parts in the result of the one before. Once a side lacks its
      // copy at this place, the key stays undefined and the place is left out.
      const inCopy = (key: string): string | undefined =>
        sides.reduce<string | undefined>(
          (found, side) =>
            found === undefined ? undefined : nameInCopy(found, steps, side.sketchId, side[time], place),
          key,
        );
      const key = inCopy(name.key);
      // A neighbour without a copy at this place keeps its old name, whereas a key without one
      // drops the whole copy.
      const neighbours = name.neighbours?.map((each) => inCopy(each) ?? each);
      return key === undefined ? [] : [{ ...name, key, neighbours }];
    });
  };
  return {
    copiesBefore: (name) => {
      // The edge must come from copied parts on both sides; an edge that only one pattern copies
      // is not meant here.
      const isMeant = sides.every(({ sketchId, before }) => isNameCopied(name.key, steps, sketchId, before));
      const copies = isMeant ? copiesAt("before", name) : [];
      return copies.length > 0 ? copies : undefined;
    },
    // Edges of those that are gone wait for them.
    copiesNow: (name) => [...copiesAt("before", name), ...copiesAt("now", name)],
  };
}
