/*
 * Pairs the patterns of two sketches by id, picks those whose counts differ, and follows their
 * copies through whatever copies them again. Other patterns come first and mirror axes second, so
 * that mirror images of repeated copies are found too. Each step renames the former and the
 * present copies with the same function, which lets a caller take a source from one map and look
 * it up in the other.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { Sketch, SketchPattern } from "../../sketch/sketch.ts";
import { regionKeyEntities, regionKeyWith } from "../region-keys.ts";

import type { CopiedParts } from "./copied-parts.ts";
import { mirroredEntities } from "./mirrored-entities.ts";

export interface RecountedPattern {
  readonly former: SketchPattern;
  readonly present: SketchPattern;
}

/** The patterns that an edit gives another count. */
export const recountedPatterns = (previous: Sketch, edited: Sketch): readonly RecountedPattern[] =>
  (edited.patterns ?? []).flatMap((present) => {
    const former = previous.patterns?.find(({ id }) => id === present.id);
    return former && !sameContent(countsOf(former), countsOf(present)) ? [{ former, present }] : [];
  });

export const countsOf = (pattern: SketchPattern): readonly unknown[] => [
  pattern.count,
  pattern.kind === "linear" ? pattern.count2 : undefined,
];

/** The names of all copies that such a pattern makes. */
export interface RecountedCopies extends RecountedPattern {
  /**
   * From the name of a source to the names of its copies by place, with undefined where a copy has
   * no name.
   */
  readonly before: CopiedParts;
  readonly now: CopiedParts;
}

type CopiesIn = (sketch: Sketch, pattern: SketchPattern) => CopiedParts;

export const recountedCopies = (previous: Sketch, edited: Sketch, copiesIn: CopiesIn): readonly RecountedCopies[] =>
  recountedPatterns(previous, edited).map(({ former, present }) => ({
    former,
    present,
    before: copiesIn(previous, former),
    now: copiesIn(edited, present),
  }));

/**
 * What copies those that get another count: in a ring of rows, each row but the first, and the mirror images of all.
 */
export function repeatedCopies(
  recounted: readonly RecountedCopies[],
  previous: Sketch,
  edited: Sketch,
  copiesIn: CopiesIn,
): readonly RecountedCopies[] {
  if (recounted.length === 0) return [];
  const found: RecountedCopies[] = [];
  for (const present of edited.patterns ?? []) {
    const former = previous.patterns?.find(({ id }) => id === present.id);
    const sources = new Set<string | undefined>(former?.sources);
    // Includes what earlier patterns in the list have found, so a copy of a copy is followed only
    // if its pattern comes later in that list.
    const repeated = [...recounted, ...found].filter(({ before }) =>
      [...before.values()].some((names) => names.some((name) => sources.has(name))),
    );
    if (!former || repeated.length === 0) continue;
    const [before, now] = [copiesIn(previous, former), copiesIn(edited, present)];
    const count = Math.max(0, ...[...now.values()].map(({ length }) => length));
    for (let place = 0; place < count; place += 1) {
      // The former name wins, so that sources are called the same in both maps. With r1 and r2
      // there before and r3 added, r3 has no former copy and takes its name from the present ones.
      const copyOf = (name = ""): string | undefined => before.get(name)?.[place] ?? now.get(name)?.[place];
      for (const copies of repeated) {
        found.push({ ...copies, before: withNames(copies.before, copyOf), now: withNames(copies.now, copyOf) });
      }
    }
  }
  return [...found, ...mirroredCopies([...recounted, ...found], previous, edited)];
}

function mirroredCopies(
  copied: readonly RecountedCopies[],
  previous: Sketch,
  edited: Sketch,
): readonly RecountedCopies[] {
  const before = mirroredEntities(previous);
  const found: RecountedCopies[] = [];
  // Each axis also mirrors what the axes before it found, but not its own results, as the list is
  // copied before the loop adds to it.
  for (const [axis, images] of mirroredEntities(edited)) {
    const imageOf = (name = ""): string | undefined => {
      const entities = regionKeyEntities(name);
      const mirrored = entities.flatMap((id) => before.get(axis)?.get(id) ?? images.get(id) ?? []);
      // Curves without an image add nothing, so a name of three curves with two images fails here
      // instead of standing for part of a region.
      const isWhole = mirrored.length > 0 && mirrored.length === entities.length;
      return isWhole ? regionKeyWith(mirrored, name) : undefined;
    };
    // Images can have been mirrored in another line, too.
    for (const copies of [...copied, ...found]) {
      const former = withNames(copies.before, imageOf);
      if (former.size > 0) found.push({ ...copies, before: former, now: withNames(copies.now, imageOf) });
    }
  }
  return found;
}

const withNames = (copies: CopiedParts, nameOf: (name?: string) => string | undefined): CopiedParts =>
  new Map(
    [...copies].flatMap(([source, names]) => {
      // A source without a name loses its whole entry, while a copy without one stays as
      // undefined, which keeps those after it at their places.
      const name = nameOf(source);
      return name === undefined ? [] : [[name, names.map(nameOf)] as const];
    }),
  );
