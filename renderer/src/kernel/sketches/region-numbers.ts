import type { SketchProfile } from "#foundation/profiles/sketch-profile.ts";
import type { RegionMemoryEntry } from "#foundation/sketch/sketch.ts";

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
