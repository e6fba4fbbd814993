import type { Box2 } from "#foundation/basics/math/vec2.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";

interface Boxed {
  readonly bounds: Box2;
}

/** Every pair whose boxes come within `margin`, in the order of the list; swept from left to right. */
export function overlappingPairs<T extends Boxed>(items: readonly T[], margin: number): [first: T, second: T][] {
  const pairs: [T, T][] = [];
  const swept = items.map((item, order) => ({ item, order })).toSorted((a, b) => a.item.bounds[0] - b.item.bounds[0]);
  let open: typeof swept = [];
  for (const entry of swept) {
    const { bounds } = entry.item;
    open = open.filter(({ item }) => item.bounds[2] + margin >= bounds[0]);
    for (const other of open) {
      if (!boxesOverlap(other.item.bounds, bounds, margin)) continue;
      pairs.push(other.order < entry.order ? [other.item, entry.item] : [entry.item, other.item]);
    }
    open.push(entry);
  }
  return pairs;
}
