import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";

import { entityPointIds, isCurveEntity } from "../../sketch/entities.ts";
import { entityMap, type Sketch, type SketchPattern } from "../../sketch/sketch.ts";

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
  const changes = recountedPatterns(previous, edited).flatMap(({ former, present }) =>
    changedCopies(copiesBySource(previous, former), copiesBySource(edited, present)),
  );
  return (ids) => changes.reduce(withPresentCopies, ids);
}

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

const changedCopies = (before: ReadonlyMap<string, Ids>, after: ReadonlyMap<string, Ids>): readonly ChangedCopies[] =>
  [...before].map(([source, former]) => ({ source, former, present: after.get(source) ?? [] }));

function withPresentCopies(ids: Ids, { source, former, present }: ChangedCopies): Ids {
  if (![source, ...former].every((id) => ids.includes(id))) return ids;
  const kept = ids.filter((id) => !former.includes(id) || present.includes(id));
  const added = present.filter((id) => !ids.includes(id));
  return kept.length === ids.length && added.length === 0 ? ids : [...kept, ...added];
}

function copiesBySource(sketch: Sketch, pattern: SketchPattern): ReadonlyMap<string, Ids> {
  const sources = sourcesOfCopies(sketch, pattern);
  return groupBy(sources.keys(), (copy) => sources.get(copy) ?? copy);
}

/** By the ids of copies. Each copied point hangs on the one before, and the curves on the points. */
export function sourcesOfCopies(
  { entities, constraints }: Sketch,
  pattern: SketchPattern,
): ReadonlyMap<string, string> {
  const byId = entityMap({ entities });
  const created = new Set(pattern.created);
  const sources = new Map<string, string>();
  const sourceOf = (id: string): string => sources.get(id) ?? id;
  for (const id of pattern.kind === "linear" ? pattern.lines : []) {
    const line = byId.get(id);
    if (line?.kind === "line") sources.set(line.b, line.a);
  }
  for (const { kind, refs } of constraints) {
    const [from = "", copy = ""] = refs;
    if (created.has(copy) && (kind === "translate" || kind === "rotate" || kind === "equal")) {
      sources.set(copy, sourceOf(from));
    }
  }
  const originals = pattern.sources.flatMap((id) => byId.get(id) ?? []).filter(isCurveEntity);
  for (const id of pattern.created) {
    const curve = byId.get(id);
    if (!isCurveEntity(curve) || sources.has(id)) continue;
    const points = entityPointIds(curve).map(sourceOf);
    const original = originals.find(
      (candidate) => candidate.kind === curve.kind && sameContent(entityPointIds(candidate), points),
    );
    if (original) sources.set(id, original.id);
  }
  return sources;
}
