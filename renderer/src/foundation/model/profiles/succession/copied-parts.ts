import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { entityMap, type Sketch, type SketchPattern } from "../../sketch/sketch.ts";
import { regionKeyEntities, regionKeyWith } from "../region-keys.ts";
import { readySketchProfiles } from "../sketch-profiles.ts";

import { sourcesOfCopies } from "./sources-of-copies.ts";

/**
 * For each part that a pattern repeats what it is called in the pattern's copies, one after the other: entities have
 * their ids, regions their keys.
 */
export type CopiedParts = ReadonlyMap<string, readonly (string | undefined)[]>;

export function copiedParts(sketch: Sketch, pattern: SketchPattern): CopiedParts {
  const copies = copiedEntities(sketch, pattern);
  const copyOf = new Map(
    [...copies].flatMap(([source, ids]) => ids.map((id, place) => [id, { source, place }] as const)),
  );
  for (const { key } of readySketchProfiles(sketch) ?? []) {
    const entities = regionKeyEntities(key).map((id) => copyOf.get(id));
    const [place, another] = new Set(entities.map((copy) => copy?.place));
    if (place === undefined || another !== undefined) continue;
    const original = entities.flatMap((copy) => copy?.source ?? []);
    const name = regionKeyWith(original, key);
    copies.set(name, Object.assign(copies.get(name) ?? [], { [place]: key }));
  }
  return copies;
}

/** Without the regions. */
export function copiedEntities(sketch: Sketch, pattern: SketchPattern): Map<string, (string | undefined)[]> {
  const sources = sourcesOfCopies(sketch, pattern);
  const created = pattern.created.filter((id) => sources.has(id));
  const copies = new Map<string, (string | undefined)[]>(groupBy(created, (id) => sources.get(id) ?? id));
  addDirectionHandles(copies, sketch, pattern);
  return copies;
}

/** The ends of a pattern's directions are the first copies of its base point, but belong to the lines. */
function addDirectionHandles(
  copies: Map<string, (string | undefined)[]>,
  sketch: Sketch,
  pattern: SketchPattern,
): void {
  if (pattern.kind === "circular") return;
  const entities = entityMap(sketch);
  const [first, second] = pattern.lines.map((id) => entities.get(id));
  if (first?.kind !== "line") return;
  const inOrder = copies.get(first.a) ?? [];
  // The copies go along the second direction first.
  if (second?.kind === "line") inOrder.unshift(second.b);
  inOrder.splice((pattern.count2 ?? 1) - 1, 0, first.b);
  copies.set(first.a, inOrder);
}
