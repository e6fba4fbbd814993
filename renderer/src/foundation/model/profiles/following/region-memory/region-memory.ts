import { entityPointIds } from "../../../sketch/entities.ts";
import type { RegionMemoryEntry, Sketch } from "../../../sketch/sketch.ts";
import { regionKeyEntities } from "../../region-keys.ts";
import type { SketchProfile } from "../../sketch-profile.ts";
import { readySketchProfiles, sketchProfiles } from "../../sketch-profiles.ts";

import { likelyHeirs } from "./likely-heirs.ts";
import { findRedrawnRegion, regionMemoryOf } from "./redrawn-region.ts";

/** How many regions that are gone a sketch remembers beside its present ones. */
export const MAX_REMEMBERED_REGIONS = 32;

/**
 * Writes down what the regions look like and which number each has, so that steps find them again after they were
 * drawn anew; `previous` is the sketch before the edit.
 */
export function rememberRegions<Edited extends Sketch>(sketch: Edited, previous?: Sketch): Edited {
  const regionMemory = regionsAfter(sketch, previous ? withOutlines(regionsAfter(previous, []), previous, sketch) : []);
  return regionMemory.length === 0 && !sketch.regionMemory ? sketch : { ...sketch, regionMemory };
}

/**
 * Of a large drawing whose regions aren't found yet the memory stays as it was: steps find their regions by it after an
 * edit, too, and the window needn't stand still.
 */
export const rememberFoundRegions = (sketch: Sketch, previous: Sketch): Sketch =>
  readySketchProfiles(sketch) && readySketchProfiles(previous) ? rememberRegions(sketch, previous) : sketch;

function regionsAfter(sketch: Sketch, before: readonly RegionMemoryEntry[]): readonly RegionMemoryEntry[] {
  const known = new Map<string, RegionMemoryEntry>();
  for (const entry of [...before, ...(sketch.regionMemory ?? [])]) {
    if (!known.has(entry.key)) known.set(entry.key, entry);
  }
  const regions = sketchProfiles(sketch);
  const numbers = lastingNumbers(sketch, regions, known);
  const present = regions.map((region) => Object.assign(regionMemoryOf(region), { n: numbers.get(region.key) }));
  const given = new Set(numbers.values());
  const gone = [...known.values()]
    .filter(({ key }) => !numbers.has(key))
    .map((entry) => (entry.n !== undefined && given.has(entry.n) ? withoutNumber(entry) : entry));
  return [...present, ...keepHighestNumber(gone)];
}

/** Adds the outlines that an edit has broken. */
function withOutlines(
  memory: readonly RegionMemoryEntry[],
  { entities }: Sketch,
  edited: Sketch,
): readonly RegionMemoryEntry[] {
  const left = new Set(edited.entities.map(({ id }) => id));
  if (entities.every(({ id }) => left.has(id))) return memory;
  const before = new Map(entities.map((entity) => [entity.id, entity]));
  return memory.map((entry) => {
    const ids = regionKeyEntities(entry.key);
    const curves = ids.flatMap((id) => before.get(id) ?? []);
    if (curves.length < ids.length || ids.every((id) => left.has(id))) return entry;
    const points = new Set(curves.flatMap(entityPointIds));
    return { ...entry, outline: [...[...points].flatMap((id) => before.get(id) ?? []), ...curves] };
  });
}

/** A region whose number passed on to another is still found again by its looks. */
const withoutNumber = ({ key, sample, area, box }: RegionMemoryEntry): RegionMemoryEntry => ({
  key,
  sample,
  area,
  box,
});

/** Such a key, as "c1+l1#2", passes to the neighbour when an earlier region goes: the place has to decide. */
const isCounted = (key: string): boolean => key.includes("#");

/** A region keeps its number while it is drawn anew; a number is never given out again within a sketch. */
function lastingNumbers(
  sketch: Sketch,
  regions: readonly SketchProfile[],
  known: ReadonlyMap<string, RegionMemoryEntry>,
): ReadonlyMap<string, number> {
  const memory = [...known.values()];
  const numbered = memory.flatMap(({ key, sample, n }) => (n === undefined ? [] : [{ key, sample, n }]));
  // In files without lasting numbers the regions counted in their order.
  if (numbered.length === 0) return new Map(regions.map(({ key }, place) => [key, place]));

  const numbers = new Map<string, number>();
  const given = new Set<number>();
  const give = (key: string, n: number): void => {
    if (numbers.has(key) || given.has(n)) return;
    numbers.set(key, n);
    given.add(n);
  };
  const present = new Set(regions.map(({ key }) => key));
  for (const { key, n } of numbered) if (present.has(key) && !isCounted(key)) give(key, n);
  const remembered = { entities: sketch.entities, regionMemory: memory };
  for (const { key, n } of numbered) {
    if (given.has(n)) continue;
    const fresh = regions.filter((region) => !numbers.has(region.key));
    const found = findRedrawnRegion(key, fresh, remembered);
    // A single new region beside others may be anything; only alone in its sketch it must be the lost one.
    if (found && (found.evidence !== "only" || regions.length === 1)) give(found.region.key, n);
  }
  for (const { key, n } of numbered) if (present.has(key)) give(key, n);
  const lost = numbered.filter(({ n }) => !given.has(n));
  const fresh = regions.filter(({ key }) => !numbers.has(key));
  for (const heir of likelyHeirs(lost, fresh)) give(heir.region.key, heir.lost.n);
  let next = Math.max(...numbered.map(({ n }) => n)) + 1;
  for (const { key } of regions) if (!numbers.has(key)) numbers.set(key, next++);
  return numbers;
}

/** The first ones, and the one with the highest number, which tells the next new region's. */
function keepHighestNumber(gone: readonly RegionMemoryEntry[]): readonly RegionMemoryEntry[] {
  if (gone.length <= MAX_REMEMBERED_REGIONS) return gone;
  const highest = gone.reduce((a, b) => ((b.n ?? -1) > (a.n ?? -1) ? b : a));
  const kept = gone.slice(0, MAX_REMEMBERED_REGIONS);
  return kept.includes(highest) ? kept : [...kept.slice(0, -1), highest];
}

/**
 * The numbers by which a step on the whole sketch names the faces of each region: the lasting ones, so that the others
 * keep theirs when a region goes. Without a lasting number a region's place counts, or the next one that is free.
 */
export function regionNumbers(
  regions: readonly SketchProfile[],
  memory: readonly RegionMemoryEntry[] = [],
): readonly number[] {
  const lasting = new Map(memory.map(({ key, n }) => [key, n]));
  const numbers = regions.map(({ key }) => lasting.get(key));
  const used = new Set(numbers);
  return numbers.map((number, place) => {
    if (number !== undefined) return number;
    let free = place;
    while (used.has(free)) free += 1;
    used.add(free);
    return free;
  });
}
