import { vecDistance, vecDot, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { countBelow } from "#foundation/basics/values/count-below.ts";

/** Sorts once, then finds the items of a range without looking at the others. */
export function rangeFinder<Item>(
  items: readonly Item[],
  positionOf: (item: Item) => number,
): (low: number, high: number) => readonly Item[] {
  const entries = items.map((item) => ({ item, at: positionOf(item) })).toSorted((a, b) => a.at - b.at);
  const sorted = entries.map(({ item }) => item);
  const placeOf = (limit: number): number => countBelow(entries, ({ at }) => at, limit);
  return (low, high) => sorted.slice(placeOf(low), placeOf(high));
}

interface PlacedFace {
  readonly surface: string;
  readonly centroid: Vec3;
  readonly area: number;
}

/** No row of features is likely to lie across this. */
const ASKEW = vecNormalize([1, 0.7548, 0.5698]);

/** Hands out each face once: the first that is like the one asked for, and lies where that does. */
export function partnerFinder<Face extends PlacedFace>(
  faces: readonly Face[],
  reach: number,
  areaTolerance: number,
): (like: PlacedFace) => Face | undefined {
  const between = rangeFinder([...faces.entries()], ([, face]) => vecDot(face.centroid, ASKEW));
  const taken = new Set<Face>();
  return ({ surface, centroid, area }) => {
    const at = vecDot(centroid, ASKEW);
    const partner = between(at - 2 * reach, at + 2 * reach)
      .toSorted(([a], [b]) => a - b)
      .find(
        ([, face]) =>
          !taken.has(face) &&
          face.surface === surface &&
          Math.abs(face.area - area) <= Math.max(areaTolerance, 1e-6 * area) &&
          vecDistance(face.centroid, centroid) <= reach,
      )?.[1];
    if (partner) taken.add(partner);
    return partner;
  };
}
